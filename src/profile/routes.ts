import { route, screen } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    Profil: OpenParams;
    KurumsalYasal: OpenParams;
    ProfilDetaylari: undefined;
    ProfilBolumDetayi: OpenParams;
  }
}

export const profileRoutes = {
  Profil: route(NotThereYet, 'ProfilAcilKontak'),
  KurumsalYasal: route(NotThereYet, 'Profil'),
  ProfilDetaylari: route(
    screen(() => import('./details/Profil.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
  ProfilBolumDetayi: route(NotThereYet, 'Profil'),
};
