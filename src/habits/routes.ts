import { route, screen } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    SuTakipAnimasyon: undefined;
    SuYarisi: OpenParams;
    NefesEkrani: OpenParams;
    RuhHaliEkrani: OpenParams;
  }
}

const SuTakipAnimasyon = screen(() => import('./water/SuTakipAnimasyon.tsx'));

export const habitsRoutes = {
  SuTakipAnimasyon: route(SuTakipAnimasyon, 'SuYarisi'),
  SuYarisi: route(NotThereYet, 'Oduller'),
  NefesEkrani: route(NotThereYet, 'UykuTakipEkrani'),
  RuhHaliEkrani: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
};
