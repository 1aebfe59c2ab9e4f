import {
  mdiAccountGroupOutline,
  mdiBarcodeScan,
  mdiCameraOutline,
  mdiCarEmergency,
  mdiClipboardCheckOutline,
  mdiCogOutline,
  mdiEarth,
  mdiFireCircle,
  mdiFlagCheckered,
  mdiFoodAppleOutline,
  mdiGlassMugVariant,
  mdiHeartPlusOutline,
  mdiHeartPulse,
  mdiHorseVariantFast,
  mdiMapMarkerPath,
  mdiMeditation,
  mdiOfficeBuildingOutline,
  mdiPhoneAlertOutline,
  mdiScaleBathroom,
  mdiShareVariantOutline,
  mdiSleep,
  mdiTrophyOutline,
  mdiWalk,
} from '@mdi/js';
import type { RouteName } from '../core/navigation/routes.ts';
import { phone } from '../phone/index.ts';

/** The picture behind a card tells its group. */
export type CardGroup =
  | 'account'
  | 'calories'
  | 'challenges'
  | 'emergency'
  | 'friends'
  | 'health'
  | 'membership'
  | 'settings'
  | 'sleep'
  | 'social';

/** A card that opens a screen. */
export interface HomeCard {
  id: string;
  title: string;
  subtitle: string;
  route: RouteName;
  params?: object;
  /** A path of `@mdi/js`. */
  icon: string;
  group: CardGroup;
  /** Marks the card as having something new. */
  highlight?: string;
}

type Row = [
  titleKey: string,
  subtitleKey: string,
  route: RouteName,
  icon: string,
  group: CardGroup,
  more?: { id?: string; params?: object },
];

const COMPANY = { params: { kurumsalId: 'demo-kurumsal' } };
const CORPORATE_ROUTES = ['KurumsalPanel', 'KurumsalDashboard'];
export const isCorporateRoute = (route: RouteName) => CORPORATE_ROUTES.includes(route);

const CARDS: Row[] = [
  [
    'membership.corporatePanel',
    'membership.corporateSubtitle',
    'KurumsalPanel',
    mdiOfficeBuildingOutline,
    'membership',
    COMPANY,
  ],
  ['home.routes.waterTitle', 'home.routes.waterAnimationSubtitle', 'SuTakipAnimasyon', mdiGlassMugVariant, 'health'],
  [
    'home.routes.emergencyTitle',
    'home.routes.emergencySubtitle',
    'ProfilAcilKontak',
    mdiPhoneAlertOutline,
    'emergency',
  ],
  ['home.routes.fallTitle', 'home.routes.fallSubtitle', 'DusmeAlgilama', mdiCarEmergency, 'emergency'],
  ['home.routes.awardsTitle', 'home.routes.awardsSubtitle', 'Oduller', mdiTrophyOutline, 'challenges'],
  ['home.routes.worldTitle', 'home.routes.worldSubtitle', 'DunyaSaglik', mdiEarth, 'social'],
  ['home.routes.bodyTitle', 'home.routes.bodySubtitle', 'VucutHedef', mdiScaleBathroom, 'health'],
  [
    'home.routes.heartTitle',
    phone.VelmoraHealthConnect ? 'home.routes.heartSubtitle' : 'app.home.heartWithCamera',
    'KalpAtisTakip',
    mdiHeartPulse,
    'health',
  ],
  ['home.routes.walkTitle', 'home.routes.walkSubtitle', 'YurumeyeBasla', mdiWalk, 'health'],
  ['home.routes.photoTitle', 'home.routes.photoSubtitle', 'FotoYukle', mdiCameraOutline, 'calories'],
  [
    'plans.features.barcodeFood',
    'home.foodPhotoScreenSubtitle',
    'BarkodGidaEkrani',
    mdiBarcodeScan,
    'calories',
    { params: { mode: 'member' } },
  ],
  [
    'home.routes.documentScanTitle',
    'home.routes.documentScanSubtitle',
    'ReceteRaporTara',
    mdiHeartPlusOutline,
    'health',
  ],
  [
    'home.routes.healthyFoodQuizTitle',
    'home.routes.healthyFoodQuizSubtitle',
    'SaglikliGidaQuizAna',
    mdiFoodAppleOutline,
    'calories',
  ],
  ['home.walkRecordsTitle', '', 'YuruyusKaydi', mdiMapMarkerPath, 'health', { id: 'manage-walk-records' }],
  [
    'home.settingsTitle',
    'home.settingsSubtitle',
    'AyarlarEkrani',
    mdiCogOutline,
    'settings',
    { id: 'manage-settings' },
  ],
  ['home.breathTitle', 'home.breathSubtitle', 'NefesEkrani', mdiMeditation, 'health', { id: 'manage-breath' }],
  [
    'home.shareCenterTitle',
    'home.shareCenterSubtitle',
    'AnaSayfaPaylas',
    mdiShareVariantOutline,
    'social',
    { id: 'manage-share' },
  ],
  [
    'home.tasksTitle',
    'home.tasksSubtitle',
    'GunlukGorevler',
    mdiClipboardCheckOutline,
    'challenges',
    { id: 'manage-tasks' },
  ],
  [
    'home.gameCenterTitle',
    'home.gameCenterSubtitle',
    'OyunMerkezi',
    mdiHorseVariantFast,
    'challenges',
    { id: 'game-center' },
  ],
  [
    'home.socialFeedTitle',
    'home.socialFeedSubtitle',
    'SosyalAkisEkrani',
    mdiAccountGroupOutline,
    'friends',
    { id: 'manage-social-feed' },
  ],
  [
    'home.burnCalcTitle',
    'home.burnCalcSubtitle',
    'YakimHesaplayici',
    mdiFireCircle,
    'calories',
    { id: 'manage-burn', params: { kalori: 300, kilo: 70, gida: 'Yuruyus' } },
  ],
  ['home.vieTitle', 'home.vieSubtitle', 'VieEkrani', mdiHeartPlusOutline, 'health', { id: 'manage-vie' }],
  [
    'home.sleepAnalysisTitle',
    'home.sleepAnalysisSubtitle',
    'UykuAnalizEkrani',
    mdiSleep,
    'sleep',
    { id: 'manage-sleep' },
  ],
  ['home.friendChallengesTitle', '', 'Challenges', mdiFlagCheckered, 'challenges', { id: 'friend-challenges' }],
  [
    'profileScreen.challengeCreateTitle',
    'home.challengeCreateSubtitle',
    'ChallengeOlustur',
    mdiFlagCheckered,
    'challenges',
    { id: 'friend-challenge-create' },
  ],
  [
    'profileScreen.sleepAction',
    'home.sleepTrackingSubtitle',
    'UykuTakipEkrani',
    mdiSleep,
    'sleep',
    { id: 'manage-sleep-tracking' },
  ],
  [
    'membership.corporatePanel',
    'membership.corporateSubtitle',
    'KurumsalPanel',
    mdiOfficeBuildingOutline,
    'membership',
    { id: 'corporate-panel', ...COMPANY },
  ],
  [
    'home.corporateDashboardTitle',
    'home.corporateDashboardSubtitle',
    'KurumsalDashboard',
    mdiOfficeBuildingOutline,
    'membership',
    { id: 'corporate-dashboard', ...COMPANY },
  ],
];

/** What two of the cards tell of the user's own records. */
export interface CardNews {
  walkRecords: string;
  challenges: string;
  isNewChallenge: boolean;
}

/** The cards in the order of their titles, Turkish order whatever the language. */
export function buildHomeCards(t: (key: string) => string, isCorporate: boolean, news: CardNews): HomeCard[] {
  const own: Record<string, string> = { YuruyusKaydi: news.walkRecords, Challenges: news.challenges };
  return CARDS.filter(([, , route]) => isCorporate || !isCorporateRoute(route))
    .map(([titleKey, subtitleKey, route, icon, group, more]) => ({
      id: more?.id ?? `quick-${route}`,
      title: t(titleKey),
      subtitle: own[route] ?? t(subtitleKey),
      route,
      params: more?.params,
      icon,
      group,
      highlight: route === 'Challenges' && news.isNewChallenge ? news.challenges : undefined,
    }))
    .sort((a, b) => a.title.localeCompare(b.title, 'tr'));
}
