/*
 * Draws the sample cards of the first screen, all on PreviewCard with fixed sample values and
 * translated titles. They read no store and measure nothing; whatever moves is left to the style
 * sheets. Pictures that only decorate are hidden from screen readers, while the glasses and the
 * dishes are real lists.
 */
import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import { PreviewCard } from './PreviewCard.tsx';
import css from './previews.module.css';

/**
 * The salad in its finder goes in as `picture`, beside the words, and the card has no children.
 */
export function AICaloriePreview() {
  const { t } = useTranslation();
  return (
    <PreviewCard
      emoji="🤖"
      motion="blink"
      title={t('app.intro.photoTitle')}
      line={t('onboarding.calorieEstimate')}
      picture={
        <span className={css.finder} aria-hidden="true">
          🥗
          <span className={css.beam} />
        </span>
      }
    />
  );
}

/**
 * The two waves are empty spans before the telephone, there for the style sheet to draw.
 */
export function FallDetectPreview() {
  const { t } = useTranslation();
  return (
    <PreviewCard
      emoji="🚨"
      motion="ring"
      title={t('home.routes.fallTitle')}
      line={t('home.routes.fallSubtitle')}
      picture={
        <span className={css.call} aria-hidden="true">
          <span className={css.wave} />
          <span className={css.wave} />📞
        </span>
      }
    />
  );
}

/**
 * Places 0 to 6 are full, so the card shows seven of ten glasses, or 1400 of 2000 ml.
 */
const GLASSES = Array.from({ length: 10 }, (_, place) => ({ place, isFull: place < 7 }));

/**
 * Only full glasses get water and a drop. The water's delay grows by 90 ms a glass, from 0 for the
 * first to 540 ms for the seventh, so they start one after another.
 */
export function WaterTracker() {
  const { t } = useTranslation();
  return (
    <PreviewCard emoji="💧" motion="drip" title={t('home.routes.waterTitle')}>
      <ul className={css.glasses}>
        {GLASSES.map(({ place, isFull }) => (
          <li key={place} className={clsx(css.glass, isFull && css.full)}>
            {isFull && <span className={css.water} style={{ animationDelay: `${place * 90}ms` }} />}
            {isFull && <span className={css.drop}>💧</span>}
            <span>200 ml</span>
          </li>
        ))}
      </ul>
    </PreviewCard>
  );
}

/**
 * The emoji doubles as the React key, so each dish needs its own. The energy is shown as written,
 * without translation.
 */
const FOODS = [
  { emoji: '🍔', energy: '540 kcal' },
  { emoji: '🥗', energy: '220 kcal' },
  { emoji: '🍝', energy: '410 kcal' },
];

export function PhotoPreview() {
  const { t } = useTranslation();
  return (
    <PreviewCard emoji="📸" motion="snap" title={t('onboarding.cameraTitle')} line={t('onboarding.cameraPreview')}>
      <ul className={css.foods}>
        {FOODS.map(({ emoji, energy }) => (
          <li key={emoji} className={css.food}>
            <span className={css.dish}>{emoji}</span>
            <span>{energy}</span>
          </li>
        ))}
      </ul>
    </PreviewCard>
  );
}

/**
 * The two words are the ones that the page's header uses too, joined here by a plus sign. The
 * three walkers are the same emoji, hidden from screen readers, so that only the words are read.
 */
export function StepCaloriePreview() {
  const { t } = useTranslation();
  const steps = t('home.steps');
  const calories = t('home.calories');
  return (
    <PreviewCard
      emoji="🥾"
      motion="step"
      title={t('onboarding.stepsCaloriesTitle')}
      line={t('onboarding.stepCaloriePreview')}
    >
      <div className={css.walk}>
        <span className={css.walkers} aria-hidden="true">
          <span className={css.walker}>🚶</span>
          <span className={css.walker}>🚶</span>
          <span className={css.walker}>🚶</span>
        </span>
        <span>{`${steps} + ${calories}`}</span>
      </div>
    </PreviewCard>
  );
}
