/*
 * Holds the table of profile hub cards by section, and the formatter for their titles. Two small
 * builders fill the table: one assembles a card and turns a bare route name into a destination,
 * the other makes a destination on the shared detail page from a section name. The table is built
 * once, when the module loads. Cards carry text keys rather than texts, so nothing here depends on
 * the language until `formatCardTitle` is given one.
 */
import {
  mdiAccountCircleOutline,
  mdiAccountPlusOutline,
  mdiBasketOutline,
  mdiCalculatorVariantOutline,
  mdiCardAccountPhoneOutline,
  mdiChartTimelineVariant,
  mdiCogOutline,
  mdiCommentTextMultipleOutline,
  mdiEmoticonHappyOutline,
  mdiFileDocumentOutline,
  mdiFlagCheckered,
  mdiFlagPlusOutline,
  mdiFoodAppleOutline,
  mdiHeartPulse,
  mdiHumanHandsup,
  mdiMedalOutline,
  mdiPencilOutline,
  mdiPodiumGold,
  mdiQrcode,
  mdiScaleBathroom,
  mdiShareVariantOutline,
  mdiShieldAlertOutline,
  mdiShoePrint,
  mdiSilverwareForkKnife,
  mdiStarOutline,
  mdiThumbUpOutline,
  mdiViewDashboardOutline,
  mdiWeatherNight,
} from '@mdi/js';
import type { Destination, RouteName } from '../../core/navigation/routes.ts';
import type { ProfileSection } from '../routes.ts';

export interface ProfileHubCard {
  /** Its texts stand under `profileHub.cards.<key>`. */
  key: string;
  icon: string;
  tone: 'blue' | 'mint' | 'peach' | 'violet' | 'rose';
  /**
   * In object form even where the table gives just a route name, so a reader of the cards has one
   * shape to handle.
   */
  to: Destination;
}

/**
 * 'Pedometre' becomes `{ route: 'Pedometre' }`, while the result of `detail` passes through as it
 * is. Because of the cast, the compiler does not check whether a route given by its bare name
 * requires params; give such a route as a full destination.
 */
const card = (
  key: string,
  icon: string,
  tone: ProfileHubCard['tone'],
  to: RouteName | Destination,
): ProfileHubCard => ({
  key,
  icon,
  tone,
  to: typeof to === 'string' ? ({ route: to } as Destination) : to,
});

/**
 * Five cards share this one route and differ only in the param. The section is not always the
 * card's key: 'health-overview-mood' opens 'health-overview'. The parameter type makes a section
 * name outside `ProfileSection` a compile error.
 */
const detail = (section: ProfileSection): Destination => ({ route: 'ProfilBolumDetayi', params: { section } });

/** The cards by section. Every screen works for the current user, so none is told who that is. */
export const HUB_SECTIONS: Record<string, ProfileHubCard[]> = {
  health: [
    card('velmora-score', mdiMedalOutline, 'rose', 'ProfilVelmoraScore'),
    card('mood', mdiEmoticonHappyOutline, 'blue', 'RuhHaliEkrani'),
    card('health-overview-mood', mdiViewDashboardOutline, 'blue', detail('health-overview')),
    card('body-metrics', mdiScaleBathroom, 'blue', 'VucutHedef'),
    card('vie-score', mdiHumanHandsup, 'mint', 'VieEkrani'),
    card('step-counter', mdiShoePrint, 'mint', 'Pedometre'),
    card('calorie-profile', mdiCalculatorVariantOutline, 'peach', 'KaloriHedefEkrani'),
    card('calorie-basket', mdiBasketOutline, 'peach', detail('calorie-basket')),
    card('daily-calories', mdiSilverwareForkKnife, 'peach', 'GunlukKalori'),
    card('heart-tracking', mdiHeartPulse, 'rose', 'KalpAtisTakip'),
    card('sleep-tracking', mdiWeatherNight, 'violet', 'UykuTakipEkrani'),
    card('sleep-analysis', mdiChartTimelineVariant, 'violet', 'UykuAnalizEkrani'),
    card('food-awareness', mdiFoodAppleOutline, 'peach', 'SaglikliGidaQuizAna'),
  ],
  safety: [
    card('emergency-contacts', mdiCardAccountPhoneOutline, 'rose', 'ProfilAcilKontak'),
    card('fall-detection', mdiShieldAlertOutline, 'rose', 'DusmeAlgilama'),
  ],
  social: [
    card('friend-qr', mdiQrcode, 'mint', 'ArkadasQrEkrani'),
    card('friend-code', mdiAccountPlusOutline, 'mint', 'ArkadasKodEkrani'),
    card('challenges', mdiFlagCheckered, 'violet', 'Challenges'),
    card('challenge-create', mdiFlagPlusOutline, 'violet', 'ChallengeOlustur'),
    card('leaderboard', mdiPodiumGold, 'violet', 'Leaderboard'),
    card('story-create', mdiPencilOutline, 'blue', detail('story-create')),
    card('social-feed', mdiCommentTextMultipleOutline, 'blue', 'SosyalAkisEkrani'),
    card('social-inbox', mdiThumbUpOutline, 'blue', detail('social-inbox')),
    card('social-share', mdiShareVariantOutline, 'blue', 'AnaSayfaPaylas'),
  ],
  account: [
    card('account', mdiAccountCircleOutline, 'blue', 'Hesabim'),
    card('settings', mdiCogOutline, 'mint', 'AyarlarEkrani'),
    card('legal', mdiFileDocumentOutline, 'blue', 'KurumsalYasal'),
    card('app-rating', mdiStarOutline, 'peach', detail('app-rating')),
  ],
};

/** Capitalises the first letter of each word, by the language's rules: a Turkish "i" becomes "İ". */
export const formatCardTitle = (title: string, language: string) =>
  title.replace(/\S+/g, (word) => word.replace(/\p{L}/u, (letter) => letter.toLocaleUpperCase(language)));
