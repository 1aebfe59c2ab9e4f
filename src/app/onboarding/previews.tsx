import { clsx } from 'clsx';
import { PreviewCard } from './PreviewCard.tsx';
import css from './previews.module.css';
import { useIntroTranslator } from './useIntroTranslator.ts';

export function AICaloriePreview() {
  const t = useIntroTranslator();
  return (
    <PreviewCard
      emoji="🤖"
      motion="blink"
      title={`AI ${t('home.routes.photoTitle', { defaultValue: 'Photo Analysis' })}`}
      line={t('onboarding.calorieEstimate', { defaultValue: 'Estimate calories with AI from a meal photo.' })}
      picture={
        <span className={css.finder} aria-hidden="true">
          🥗
          <span className={css.beam} />
        </span>
      }
    />
  );
}

export function FallDetectPreview() {
  const t = useIntroTranslator();
  return (
    <PreviewCard
      emoji="🚨"
      motion="ring"
      title={t('home.routes.fallTitle', { defaultValue: 'Fall Detection' })}
      line={t('home.routes.fallSubtitle', { defaultValue: 'Detects a fall and starts the emergency steps after it' })}
      picture={
        <span className={css.call} aria-hidden="true">
          <span className={css.wave} />
          <span className={css.wave} />📞
        </span>
      }
    />
  );
}

const GLASSES = Array.from({ length: 10 }, (_, place) => ({ place, isFull: place < 7 }));

export function WaterTracker() {
  const t = useIntroTranslator();
  return (
    <PreviewCard emoji="💧" motion="drip" title={t('home.routes.waterTitle', { defaultValue: 'Water Tracking' })}>
      <ul className={css.glasses}>
        {GLASSES.map(({ place, isFull }) => (
          <li key={place} className={clsx(css.glass, isFull && css.full)}>
            {isFull && <span className={css.water} style={{ animationDelay: `${place * 90}ms` }} />}
            {isFull && <span className={css.drop}>💧</span>}
            <span>200ml</span>
          </li>
        ))}
      </ul>
    </PreviewCard>
  );
}

const FOODS = [
  { emoji: '🍔', energy: '540 kcal' },
  { emoji: '🥗', energy: '220 kcal' },
  { emoji: '🍝', energy: '410 kcal' },
];

export function PhotoPreview() {
  const t = useIntroTranslator();
  return (
    <PreviewCard
      emoji="📸"
      motion="snap"
      title={t('onboarding.cameraTitle', { defaultValue: 'Camera' })}
      line={t('onboarding.cameraPreview', { defaultValue: 'Photo capture preview' })}
    >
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

export function StepCaloriePreview() {
  const t = useIntroTranslator();
  const steps = t('home.steps', { defaultValue: 'Steps' });
  const calories = t('home.calories', { defaultValue: 'Calories' });
  return (
    <PreviewCard
      emoji="🥾"
      motion="step"
      title={t('onboarding.stepsCaloriesTitle', { defaultValue: 'Steps / Calories' })}
      line={t('onboarding.stepCaloriePreview', { defaultValue: 'Steps / Calories preview' })}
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
