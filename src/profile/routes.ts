import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    Profil: OpenParams;
    KurumsalYasal: OpenParams;
    ProfilDetaylari: OpenParams;
    ProfilBolumDetayi: OpenParams;
  }
}

export const profileRoutes = {
  Profil: route(NotThereYet, 'ProfilAcilKontak'),
  KurumsalYasal: route(NotThereYet, 'Profil'),
  ProfilDetaylari: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  ProfilBolumDetayi: route(NotThereYet, 'Profil'),
};
