import { route, screen } from '../core/navigation/routeEntry.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    GunlukGorevler: undefined;
    OyunMerkezi: undefined;
    ZiptaPuanTopla: undefined;
    AtiDogruBesle: undefined;
    VelmoraFriend: undefined;
    GidaSepetiOyunu: undefined;
    SaglikliGidaQuizAna: undefined;
    SaglikliGidaQuizSorular: undefined;
    SaglikliGidaQuizSonuc: { oturumId?: string } | undefined;
    SaglikliGidaQuizGecmisi: undefined;
    SaglikliGidaAlisverisi: undefined;
  }
}

export const gamesRoutes = {
  GunlukGorevler: route(
    screen(() => import('./tasks/GunlukGorevler.tsx')),
    'Oduller',
  ),
  OyunMerkezi: route(
    screen(() => import('./centre/OyunMerkeziEkrani.tsx')),
    'AtiDogruBesle',
  ),
  ZiptaPuanTopla: route(
    screen(() => import('./jump/ZiptaPuanTopla.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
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
  SaglikliGidaQuizAna: route(
    screen(() => import('./quiz/QuizAnaEkrani.tsx')),
    'SaglikliGidaQuizSorular',
  ),
  SaglikliGidaQuizSorular: route(screen(() => import('./quiz/QuizSorulariEkrani.tsx'))),
  SaglikliGidaQuizSonuc: route(
    screen(() => import('./quiz/QuizSonucEkrani.tsx')),
    'SaglikliGidaQuizGecmisi',
  ),
  SaglikliGidaQuizGecmisi: route(
    screen(() => import('./quiz/QuizGecmisiEkrani.tsx')),
    'SaglikliGidaQuizAna',
  ),
  SaglikliGidaAlisverisi: route(
    screen(() => import('./shopping/SaglikliGidaAlisverisiScreen.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
};
