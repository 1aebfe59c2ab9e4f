import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    KurumsalPanel: OpenParams;
    KurumsalDashboard: OpenParams;
    AdminPanel: OpenParams;
    AdminGidaDetay: OpenParams;
    AdminUyeDetay: OpenParams;
  }
}

export const adminRoutes = {
  KurumsalPanel: route(NotThereYet),
  KurumsalDashboard: route(NotThereYet),
  AdminPanel: route(NotThereYet, 'Profil'),
  AdminGidaDetay: route(NotThereYet, 'AdminPanel'),
  AdminUyeDetay: route(NotThereYet, 'AdminPanel'),
};
