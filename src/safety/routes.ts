import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    ProfilAcilKontak: OpenParams;
    DusmeAlgilama: OpenParams;
  }
}

export const safetyRoutes = {
  ProfilAcilKontak: route(NotThereYet, 'DusmeAlgilama'),
  DusmeAlgilama: route(NotThereYet),
};
