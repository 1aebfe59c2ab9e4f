import { route, screen } from '../core/navigation/routeEntry.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    SuTakipAnimasyon: undefined;
    SuYarisi: undefined;
    NefesEkrani: undefined;
    RuhHaliEkrani: undefined;
  }
}

const SuTakipAnimasyon = screen(() => import('./water/SuTakipAnimasyon.tsx'));
const SuYarisi = screen(() => import('./race/SuYarisi.tsx'));
const NefesEkrani = screen(() => import('./breath/NefesEkrani.tsx'));
const RuhHaliEkrani = screen(() => import('./mood/RuhHaliEkrani.tsx'));

export const habitsRoutes = {
  SuTakipAnimasyon: route(SuTakipAnimasyon, 'SuYarisi'),
  SuYarisi: route(SuYarisi, 'Oduller'),
  NefesEkrani: route(NefesEkrani, 'UykuTakipEkrani'),
  RuhHaliEkrani: route(RuhHaliEkrani, 'ProfilVelmoraScore', { userId: '0' }),
};
