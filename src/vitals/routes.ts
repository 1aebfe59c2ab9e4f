import { route, screen } from '../core/navigation/routeEntry.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    PpgMeasure: undefined;
    KalpAtisTakip: undefined;
    Pedometre: undefined;
    VucutHedef: undefined;
  }
}

const PpgMeasure = screen(() => import('./pulse/PpgMeasure.tsx'));
const KalpAtisTakip = screen(() => import('./heart/KalpAtisTakip.tsx'));
const Pedometre = screen(() => import('./steps/Pedometre.tsx'));
const VucutHedef = screen(() => import('./weight/VucutHedefEkrani.tsx'));

export const vitalsRoutes = {
  PpgMeasure: route(PpgMeasure, 'Profil'),
  KalpAtisTakip: route(KalpAtisTakip, 'PpgMeasure'),
  Pedometre: route(Pedometre, 'YurumeyeBasla'),
  VucutHedef: route(VucutHedef, 'Profil'),
};
