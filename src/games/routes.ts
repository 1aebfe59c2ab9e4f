import { route, screen } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    GunlukGorevler: OpenParams;
    OyunMerkezi: undefined;
    ZiptaPuanTopla: OpenParams;
    AtiDogruBesle: undefined;
    VelmoraFriend: undefined;
    GidaSepetiOyunu: undefined;
    SaglikliGidaQuizAna: OpenParams;
    SaglikliGidaQuizSorular: OpenParams;
    SaglikliGidaQuizSonuc: OpenParams;
    SaglikliGidaQuizGecmisi: OpenParams;
    SaglikliGidaAlisverisi: undefined;
  }
}

export const gamesRoutes = {
  GunlukGorevler: route(NotThereYet, 'Oduller'),
  OyunMerkezi: route(
    screen(() => import('./centre/OyunMerkeziEkrani.tsx')),
    'AtiDogruBesle',
  ),
  ZiptaPuanTopla: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  AtiDogruBesle: route(
    screen(() => import('./horse/AtiDogruBesleScreen.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
  VelmoraFriend: route(
    screen(() => import('./friend/VelmoraFriendScreen.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
  GidaSepetiOyunu: route(
    screen(() => import('./basket/GidaSepetiOyunu.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
  SaglikliGidaQuizAna: route(NotThereYet, 'SaglikliGidaQuizSorular'),
  SaglikliGidaQuizSorular: route(NotThereYet, 'SaglikliGidaQuizSonuc'),
  SaglikliGidaQuizSonuc: route(NotThereYet, 'SaglikliGidaQuizGecmisi'),
  SaglikliGidaQuizGecmisi: route(NotThereYet, 'SaglikliGidaQuizAna'),
  SaglikliGidaAlisverisi: route(
    screen(() => import('./shopping/SaglikliGidaAlisverisiScreen.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
};
