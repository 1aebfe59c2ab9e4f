import { languageReady } from '../core/i18n/i18n.ts';
import { lazyScreen } from '../core/navigation/lazyScreen.ts';
import { type AnyScreenProps, route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    AnaSayfa: undefined;
    AnaSayfaCanliEntegre: undefined;
    ProfilVelmoraScore: OpenParams;
    VieEkrani: OpenParams;
  }
}

// Its English texts come with the first code, so it waits only for the chosen language.
const AnaSayfaCanliEntegre = lazyScreen<AnyScreenProps>(() => import('./AnaSayfaCanliEntegre.tsx'), languageReady);

export const homeRoutes = {
  AnaSayfa: route(AnaSayfaCanliEntegre, 'Profil'),
  AnaSayfaCanliEntegre: route(AnaSayfaCanliEntegre, 'Profil'),
  ProfilVelmoraScore: route(NotThereYet, 'Oduller'),
  VieEkrani: route(NotThereYet, 'Profil'),
};
