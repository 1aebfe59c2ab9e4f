export interface FeaturePreviewContent {
  /** One emoji. */
  icon: string;
  badge: string;
  description: string;
  /** The feature's colour, and a light one for what lies behind it. */
  accent: string;
  panel: string;
  details: string[];
  benefits: string[];
}

const feature = (
  icon: string,
  badge: string,
  colors: string,
  description: string,
  details: string,
  benefits: string,
): FeaturePreviewContent => {
  const [accent = '', panel = ''] = colors.split(' ');
  return { icon, badge, description, accent, panel, details: details.split(', '), benefits: benefits.split(', ') };
};

export const DEFAULT_FEATURE_PREVIEW = feature(
  '✨',
  'Feature Preview',
  '#4f7cc5 #dde8f8',
  'A short and safe preview of this module, before you open the real one.',
  'visible preview, no direct action, information only',
  'understand what you will see, get a safe preview, form an idea before opening the real screen',
);

/** What the preview page tells of each feature, by the route of its screen. In English, whatever the app speaks. */
export const FEATURE_PREVIEW_CONTENT = new Map<string, FeaturePreviewContent>([
  [
    'AnaSayfaCanliEntegre',
    feature(
      '🏠',
      'Live Dashboard',
      '#4f7cc5 #dce7f8',
      'Your whole day on one screen: what you eat, drink, walk and sleep, with everything else one tap away.',
      'live summary cards, daily action area, quick access layout',
      'see your status at a glance, start the day faster, reach core features easily',
    ),
  ],
  [
    'Profil',
    feature(
      '👤',
      'Personal Space',
      '#3b7a6f #dbeee8',
      'Your details, health summary, scores and past records, together in one place that is yours.',
      'profile details, health summary, statistics and record cards',
      'see all data together, track your progress, manage personal settings',
    ),
  ],
  [
    'FotoYukle',
    feature(
      '📸',
      'Photo Analysis',
      '#d96558 #f8dfdb',
      'Take a picture of your meal, and it tells you what is on the plate and what that means for your day.',
      'photo upload, visual analysis, nutrition estimate output',
      'identify meals quickly, reduce manual entry, get visual-assisted results',
    ),
  ],
  [
    'KaloriTahmin',
    feature(
      '🔥',
      'Calorie Estimate',
      '#de7d2a #fae4d0',
      'About how many calories are in it? Choose a meal or a photo and know before the first bite.',
      'estimated calories, portion insight, daily total impact',
      'get quick calorie estimates, check portion control, protect daily balance',
    ),
  ],
  [
    'Challenges',
    feature(
      '🏆',
      'Challenges',
      '#c25c39 #f6ddd5',
      'Missions and competitions to join: moving is easier when somebody moves with you.',
      'active challenge list, participation status, progress logic',
      'stay motivated, increase competitive energy, move toward goals more consistently',
    ),
  ],
  [
    'ChallengeDetay',
    feature(
      '🎯',
      'Challenge Detail',
      '#9d5ec8 #e9ddf5',
      'The goal, the time that is left and who is ahead: all about the challenge you chose.',
      'goal definition, time and status, participant logic',
      'see the goal clearly, understand the rules easily, follow the competition',
    ),
  ],
  [
    'ChallengeOlustur',
    feature(
      '🛠️',
      'Create Challenge',
      '#4d8890 #d8ebed',
      'Think up a challenge of your own, set its goal and its days, and call your friends to it.',
      'task definition, duration choice, rules and goals',
      'build your own challenge, set the rules yourself, activate your team',
    ),
  ],
  [
    'SuTakipAnimasyon',
    feature(
      '🌊',
      'Water Animation',
      '#2b9db0 #d9f0f2',
      'Every glass you drink raises the water on the screen. Filling it up becomes a small daily joy.',
      'animated progress, visual motivation, target fill feel',
      'tracking feels more fun, visual motivation increases, feel closer to your target',
    ),
  ],
  [
    'SuYarisi',
    feature(
      '🚰',
      'Water Race',
      '#2579a6 #d7eaf4',
      'Drinking water as a game: each glass takes you forward in a race that starts anew every day.',
      'race logic, score effect, daily motivation',
      'gamifies drinking water, improves regular intake, adds motivation through competition',
    ),
  ],
  [
    'GunlukKalori',
    feature(
      '🍽️',
      'Daily Calories',
      '#ba6b3d #f1e0d7',
      'What you have eaten beside what you planned to, day by day, so that no evening is a surprise.',
      'consumed calories, daily target, balance summary',
      'see daily balance, notice excess early, stay goal-focused',
    ),
  ],
  [
    'Oduller',
    feature(
      '🎖️',
      'Awards',
      '#c18b26 #f5ead1',
      'Your badges, your progress and all that you have achieved, collected where you can be proud of it.',
      'badges, award cards, achievement collection',
      'increase motivation, make progress visible, see your achievements',
    ),
  ],
  [
    'Leaderboard',
    feature(
      '📈',
      'Leaderboard',
      '#4168c6 #dde4f8',
      'See how your week compares with that of the others, and how little is missing to the next place.',
      'rankings, score comparison, competition table',
      'see your position, gain competitive motivation, measure your performance',
    ),
  ],
  [
    'UykuTakipEkrani',
    feature(
      '🌙',
      'Sleep Tracking',
      '#5e66c9 #e1e4fa',
      'Your phone listens through the night for noise and snoring, and tells you in the morning how it was.',
      'night recording, snore analysis, morning report',
      'understand sleep patterns, see snore data, read your morning status',
    ),
  ],
  [
    'PpgMeasure',
    feature(
      '❤️',
      'Heart Measure',
      '#d15f68 #f7dfe2',
      'Lay a finger on the camera, or use a sensor, and watch your pulse appear.',
      'measurement flow, pulse display, instant feedback',
      'see live data, simplify the measuring experience, follow heart rhythm',
    ),
  ],
  [
    'YurumeyeBasla',
    feature(
      '🚶',
      'Start Walking',
      '#4e9b5f #dcefdc',
      'One tap and off you go: your steps, your distance and the calories you burn are counted on the way.',
      'step tracking, distance measurement, movement score',
      'gives walking motivation, measures movement, brings you closer to daily goals',
    ),
  ],
  [
    'KurumsalPanel',
    feature(
      '🏢',
      'Corporate Panel',
      '#4a7a8d #dce9ee',
      'For those who look after a company: follow and manage the wellness of the whole team in one go.',
      'team tracking, bulk reports, corporate management',
      'see the team in one place, review reports in bulk, manage corporate structure',
    ),
  ],
]);
