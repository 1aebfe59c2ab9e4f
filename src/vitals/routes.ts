import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    PpgMeasure: OpenParams;
    KalpAtisTakip: OpenParams;
    Pedometre: OpenParams;
    VucutHedef: OpenParams;
  }
}

export const vitalsRoutes = {
  PpgMeasure: route(NotThereYet, 'Profil'),
  KalpAtisTakip: route(NotThereYet, 'PpgMeasure'),
  Pedometre: route(NotThereYet, 'YurumeyeBasla'),
  VucutHedef: route(NotThereYet, 'Profil'),
};
