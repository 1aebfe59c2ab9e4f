import { route, screen } from '../core/navigation/routeEntry.ts';
import type { SleepPeriod } from '../core/records/sleep/sleep.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    UykuTakipEkrani: undefined;
    UykuAnalizEkrani: undefined;
    UykuIstatistikDetayEkrani: { period?: SleepPeriod } | undefined;
  }
}

const UykuTakibiEkrani = screen(() => import('./recording/UykuTakibiEkrani.tsx'));
const UykuAnalizEkrani = screen(() => import('./analysis/UykuAnalizEkrani.tsx'));
const UykuIstatistikDetayEkrani = screen(() => import('./analysis/UykuIstatistikDetayEkrani.tsx'));

export const sleepRoutes = {
  UykuTakipEkrani: route(UykuTakibiEkrani, 'PpgMeasure'),
  UykuAnalizEkrani: route(UykuAnalizEkrani, 'UykuTakipEkrani'),
  UykuIstatistikDetayEkrani: route(UykuIstatistikDetayEkrani, 'UykuAnalizEkrani'),
};
