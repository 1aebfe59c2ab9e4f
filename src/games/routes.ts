import { route, screen } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    GunlukGorevler: OpenParams;
    OyunMerkezi: undefined;
    ZiptaPuanTopla: OpenParams;
    AtiDogruBesle: OpenParams;
    VelmoraFriend: OpenParams;
    GidaSepetiOyunu: OpenParams;
    SaglikliGidaQuizAna: OpenParams;
    SaglikliGidaQuizSorular: OpenParams;
    SaglikliGidaQuizSonuc: OpenParams;
    SaglikliGidaQuizGecmisi: OpenParams;
    SaglikliGidaAlisverisi: OpenParams;
  }
}

export const gamesRoutes = {
  GunlukGorevler: route(NotThereYet, 'Oduller'),
  OyunMerkezi: route(
    screen(() => import('./centre/OyunMerkeziEkrani.tsx')),
    'AtiDogruBesle',
  ),
  ZiptaPuanTopla: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  AtiDogruBesle: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  VelmoraFriend: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  GidaSepetiOyunu: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  SaglikliGidaQuizAna: route(NotThereYet, 'SaglikliGidaQuizSorular'),
  SaglikliGidaQuizSorular: route(NotThereYet, 'SaglikliGidaQuizSonuc'),
  SaglikliGidaQuizSonuc: route(NotThereYet, 'SaglikliGidaQuizGecmisi'),
  SaglikliGidaQuizGecmisi: route(NotThereYet, 'SaglikliGidaQuizAna'),
  SaglikliGidaAlisverisi: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
};
