/**
 * Lists the features that the first screen offers as tiles, each with its emoji and a translation
 * key for the label. IntroLinks translates and sorts them, then passes the feature key on to the
 * preview page.
 */
interface IntroQuickLink {
  labelKey: string;
  /** Tells the preview page which feature to present. */
  featureKey: string;
  emoji: string;
}

/**
 * Takes the label last, though the type names it first; all three are strings, so a mix-up would
 * compile.
 */
const link = (featureKey: string, emoji: string, labelKey: string): IntroQuickLink => ({ labelKey, featureKey, emoji });

/**
 * The feature keys are also React keys, so each may appear once. The order here matters only
 * between labels that compare as equal.
 */
export const INTRO_QUICK_LINKS: readonly IntroQuickLink[] = [
  link('AnaSayfaCanliEntegre', '🏠', 'home.title'),
  link('Profil', '👤', 'profile.title'),
  link('FotoYukle', '📸', 'home.routes.photoTitle'),
  link('KaloriTahmin', '🔥', 'onboarding.calorieEstimate'),
  link('Challenges', '🏆', 'home.challenges'),
  link('ChallengeDetay', '🎯', 'onboarding.challengeDetail'),
  link('ChallengeOlustur', '🛠️', 'onboarding.createChallenge'),
  link('SuTakip', '💧', 'home.routes.waterTitle'),
  link('SuTakipAnimasyon', '🌊', 'home.routes.waterAnimationTitle'),
  link('SuYarisi', '🚰', 'onboarding.waterRace'),
  link('GunlukKalori', '🍽️', 'onboarding.dailyCalories'),
  link('Oduller', '🎖️', 'home.routes.awardsTitle'),
  link('Leaderboard', '📈', 'home.leadership'),
  link('UykuTakipEkrani', '🌙', 'onboarding.sleepTracking'),
  link('PpgMeasure', '❤️', 'onboarding.heartMeasure'),
  link('YurumeyeBasla', '🚶', 'home.routes.walkTitle'),
  link('KurumsalPanel', '🏢', 'onboarding.corporatePanel'),
];
