/*
 * Ties the profile's route names to their screens, which load through dynamic imports, and merges
 * the params of each name into the shared `RouteParams`. A new screen needs an entry in both
 * places.
 */
import { route, screen } from '../core/navigation/routeEntry.ts';

/**
 * The detail page keys its table by this type, so a name added here does not compile until it has
 * a body there.
 */
export type ProfileSection = 'health-overview' | 'calorie-basket' | 'story-create' | 'social-inbox' | 'app-rating';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    Profil: undefined;
    KurumsalYasal: undefined;
    ProfilDetaylari: undefined;
    ProfilBolumDetayi: { section?: ProfileSection } | undefined;
  }
}

const ProfilMerkezi = screen(() => import('./hub/ProfilMerkezi.tsx'));
const KurumsalYasalEkrani = screen(() => import('./legal/KurumsalYasalEkrani.tsx'));
const ProfilBolumDetayi = screen(() => import('./section/ProfilBolumDetayi.tsx'));

export const profileRoutes = {
  Profil: route(ProfilMerkezi, 'ProfilAcilKontak'),
  KurumsalYasal: route(KurumsalYasalEkrani, 'Profil'),
  ProfilDetaylari: route(
    screen(() => import('./details/Profil.tsx')),
    'ProfilVelmoraScore',
    { userId: '0' },
  ),
  ProfilBolumDetayi: route(ProfilBolumDetayi, 'Profil'),
};
