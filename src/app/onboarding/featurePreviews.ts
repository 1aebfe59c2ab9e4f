/**
 * Holds what the preview page needs to present a feature: an icon, translation keys and two
 * colours. The texts are kept as keys and not as words, so the page translates them when it
 * renders and they follow the language. The page looks a feature up in the map by its route name
 * and takes the default when there is no entry.
 */
export interface FeaturePreviewContent {
  /** One emoji. */
  icon: string;
  /**
   * A whole translation key, unlike `texts`, which is only the beginning of one. It may therefore
   * point to a text used elsewhere, such as 'home.challenges'.
   */
  badgeKey: string;
  /** The group of its texts: `description`, and the lists `details` and `benefits`, separated by bullets. */
  texts: string;
  /** The feature's colour, and a light one for its background. */
  accent: string;
  panel: string;
}

/**
 * Puts the common prefix before the name: 'sleep' gives 'app.preview.sleep', and the page then
 * asks for 'app.preview.sleep.description'. All parameters are strings, so the compiler does not
 * notice two in the wrong order.
 */
function feature(icon: string, name: string, badgeKey: string, accent: string, panel: string): FeaturePreviewContent {
  return { icon, badgeKey, texts: `app.preview.${name}`, accent, panel };
}

/**
 * Kept out of the map, so that no feature key can select it by name.
 */
export const DEFAULT_FEATURE_PREVIEW = feature('✨', 'other', 'app.preview.other.badge', '#4f7cc5', '#dde8f8');

/** What the preview page tells of each feature, by the route of its screen. */
export const FEATURE_PREVIEW_CONTENT = new Map<string, FeaturePreviewContent>([
  ['AnaSayfaCanliEntegre', feature('🏠', 'home', 'app.preview.home.badge', '#4f7cc5', '#dce7f8')],
  ['Profil', feature('👤', 'profile', 'app.preview.profile.badge', '#3b7a6f', '#dbeee8')],
  ['FotoYukle', feature('📸', 'photo', 'home.routes.photoTitle', '#d96558', '#f8dfdb')],
  ['KaloriTahmin', feature('🔥', 'estimate', 'onboarding.calorieEstimate', '#de7d2a', '#fae4d0')],
  ['Challenges', feature('🏆', 'challenges', 'home.challenges', '#c25c39', '#f6ddd5')],
  ['ChallengeDetay', feature('🎯', 'challenge', 'onboarding.challengeDetail', '#9d5ec8', '#e9ddf5')],
  ['ChallengeOlustur', feature('🛠️', 'newChallenge', 'onboarding.createChallenge', '#4d8890', '#d8ebed')],
  ['SuTakipAnimasyon', feature('🌊', 'water', 'home.routes.waterAnimationTitle', '#2b9db0', '#d9f0f2')],
  ['SuYarisi', feature('🚰', 'waterRace', 'onboarding.waterRace', '#2579a6', '#d7eaf4')],
  ['GunlukKalori', feature('🍽️', 'calories', 'onboarding.dailyCalories', '#ba6b3d', '#f1e0d7')],
  ['Oduller', feature('🎖️', 'awards', 'app.hub.awards', '#c18b26', '#f5ead1')],
  ['Leaderboard', feature('📈', 'leaderboard', 'home.leadership', '#4168c6', '#dde4f8')],
  ['UykuTakipEkrani', feature('🌙', 'sleep', 'onboarding.sleepTracking', '#5e66c9', '#e1e4fa')],
  ['PpgMeasure', feature('❤️', 'heart', 'onboarding.heartMeasure', '#d15f68', '#f7dfe2')],
  ['YurumeyeBasla', feature('🚶', 'walk', 'home.routes.walkTitle', '#4e9b5f', '#dcefdc')],
  ['KurumsalPanel', feature('🏢', 'company', 'onboarding.corporatePanel', '#4a7a8d', '#dce9ee')],
]);
