import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    YurumeyeBasla: OpenParams;
    YakimHesaplayici: OpenParams;
    YuruyusKaydi: OpenParams;
  }
}

export const activityRoutes = {
  YurumeyeBasla: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  YakimHesaplayici: route(NotThereYet, 'YurumeyeBasla', { kalori: 300, kilo: 70, gida: 'Yuruyus' }),
  YuruyusKaydi: route(NotThereYet, 'YurumeyeBasla'),
};
