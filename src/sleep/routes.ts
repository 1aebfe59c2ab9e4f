import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    UykuTakipEkrani: OpenParams;
    UykuAnalizEkrani: OpenParams;
    UykuIstatistikDetayEkrani: OpenParams;
  }
}

export const sleepRoutes = {
  UykuTakipEkrani: route(NotThereYet, 'PpgMeasure'),
  UykuAnalizEkrani: route(NotThereYet, 'UykuTakipEkrani'),
  UykuIstatistikDetayEkrani: route(NotThereYet, 'UykuAnalizEkrani'),
};
