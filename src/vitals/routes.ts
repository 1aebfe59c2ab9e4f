import { route, screen } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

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
const VucutHedef = screen(() => import('./weight/VucutHedefEkrani.tsx'));

export const vitalsRoutes = {
  PpgMeasure: route(PpgMeasure, 'Profil'),
  KalpAtisTakip: route(KalpAtisTakip, 'PpgMeasure'),
  Pedometre: route(NotThereYet, 'YurumeyeBasla'),
  VucutHedef: route(VucutHedef, 'Profil'),
};
