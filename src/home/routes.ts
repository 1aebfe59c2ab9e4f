import { languageReady } from '../core/i18n/i18n.ts';
import { lazyScreen } from '../core/navigation/lazyScreen.ts';
import { type AnyScreenProps, route, screen } from '../core/navigation/routeEntry.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    AnaSayfa: undefined;
    AnaSayfaCanliEntegre: undefined;
    /** The card is the current user's, whoever is named here. */
    ProfilVelmoraScore: { userId?: string } | undefined;
    VieEkrani: undefined;
  }
}

// Its English texts come with the first code, so it waits only for the chosen language.
const AnaSayfaCanliEntegre = lazyScreen<AnyScreenProps>(() => import('./AnaSayfaCanliEntegre.tsx'), languageReady);
const ProfilVelmoraScore = screen(() => import('./score/ProfilVelmoraScore.tsx'));
const VIEkrani = screen(() => import('./recovery/VIEkrani.tsx'));

export const homeRoutes = {
  AnaSayfa: route(AnaSayfaCanliEntegre, 'Profil'),
  AnaSayfaCanliEntegre: route(AnaSayfaCanliEntegre, 'Profil'),
  ProfilVelmoraScore: route(ProfilVelmoraScore, 'Oduller'),
  VieEkrani: route(VIEkrani, 'Profil'),
};
