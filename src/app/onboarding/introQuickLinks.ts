interface IntroQuickLink {
  labelKey: string;
  defaultLabel: string;
  /** Tells the preview page which feature to present. */
  featureKey: string;
  emoji: string;
}

const link = (featureKey: string, emoji: string, labelKey: string, defaultLabel: string): IntroQuickLink => ({
  labelKey,
  defaultLabel,
  featureKey,
  emoji,
});

export const INTRO_QUICK_LINKS: readonly IntroQuickLink[] = [
  link('AnaSayfaCanliEntegre', '🏠', 'home.title', 'Home'),
  link('Profil', '👤', 'profile.title', 'Profile'),
  link('FotoYukle', '📸', 'home.routes.photoTitle', 'Photo Analysis'),
  link('KaloriTahmin', '🔥', 'onboarding.calorieEstimate', 'Calorie Estimate'),
  link('Challenges', '🏆', 'home.challenges', 'Challenges'),
  link('ChallengeDetay', '🎯', 'onboarding.challengeDetail', 'Challenge Detail'),
  link('ChallengeOlustur', '🛠️', 'onboarding.createChallenge', 'Create Challenge'),
  link('SuTakip', '💧', 'home.routes.waterTitle', 'Water Tracking'),
  link('SuTakipAnimasyon', '🌊', 'home.routes.waterAnimationTitle', 'Water Animation'),
  link('SuYarisi', '🚰', 'onboarding.waterRace', 'Water Race'),
  link('GunlukKalori', '🍽️', 'onboarding.dailyCalories', 'Daily Calories'),
  link('Oduller', '🎖️', 'home.routes.awardsTitle', 'Awards'),
  link('Leaderboard', '📈', 'home.leadership', 'Leaderboard'),
  link('UykuTakipEkrani', '🌙', 'onboarding.sleepTracking', 'Sleep Tracking'),
  link('PpgMeasure', '❤️', 'onboarding.heartMeasure', 'Heart Measure'),
  link('YurumeyeBasla', '🚶', 'home.routes.walkTitle', 'Start Walking'),
  link('KurumsalPanel', '🏢', 'onboarding.corporatePanel', 'Corporate Panel'),
];
