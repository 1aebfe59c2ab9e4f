import { useTranslation } from 'react-i18next';
import { formatNumber, formatPercent } from '../../core/i18n/format.ts';
import { GUESS_MODEL, SAMPLE_MODEL } from '../../shared/foodCodes.ts';
import { clamp } from '../../shared/numbers.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { KcalFigure } from '../KcalFigure.tsx';
import css from '../nutrition.module.css';
import { confidenceTone, type Estimate } from './estimateRules.ts';
import type { FoodPrediction } from './prediction.ts';

const MAX_CHIPS = 8;

/** The models that are product databases. Those without a name of their own are the app's. */
const DATABASES = new Map([
  ['open-food-facts', 'Open Food Facts'],
  ['openfoodfacts', 'Open Food Facts'],
  ['upcitemdb', 'UPCitemdb'],
  ['local-barcode-pool', ''],
  ['local', ''],
  ['catalog', ''],
]);

function labelsOf({ model = '', isEstimated }: FoodPrediction, t: (key: string) => string) {
  const text = (name: string) => t(`app.nutrition.estimate.${name}`);
  const database = DATABASES.get(model);
  if (database !== undefined) return [text('product'), database || t('hungry.categories.foodPool')];
  const kind = text(isEstimated ? 'estimated' : 'byAi');
  if (model === GUESS_MODEL) return [kind, text('guess')];
  return [kind, model === SAMPLE_MODEL ? text('sample') : model.replace(/[_-]+/g, ' ')];
}

export function EstimateHero({ prediction }: { prediction: FoodPrediction }) {
  const { t } = useTranslation();
  const { food, calories, estimatedPortionGrams: grams } = prediction;
  const [kind, model] = labelsOf(prediction, t);
  return (
    <HeroCard
      eyebrow={kind}
      aside={model && <Badge>{model}</Badge>}
      figure={<KcalFigure value={calories} />}
      headline={food}
      text={grams && t('app.nutrition.estimate.portion', { grams: formatNumber(grams) })}
    />
  );
}

export function EstimateDetails({ prediction, barcode }: Estimate) {
  const { t } = useTranslation();
  const { confidence, ingredients, notes, model = '' } = prediction;
  // What somebody typed needs no explanation.
  if (DATABASES.has(model) && confidence === undefined) return null;
  const confidenceLabel = t(
    `app.nutrition.estimate.${DATABASES.has(model) || model === GUESS_MODEL ? 'confidence' : 'aiConfidence'}`,
  );
  return (
    <SectionCard title={t('app.nutrition.estimate.note')}>
      {/* A guess has its note in the warning above. */}
      {model !== GUESS_MODEL && <p className={css.text}>{notes || t('hungry.resultNote')}</p>}
      {(barcode || confidence !== undefined) && (
        <div className={css.group}>
          <ValueRows>
            {barcode && <ValueRow label={t('barcode.codeLabel')} value={barcode} />}
            {confidence !== undefined && (
              <ValueRow
                label={confidenceLabel}
                value={formatPercent(clamp(confidence, 0, 1))}
                tone={confidenceTone(confidence)}
              />
            )}
          </ValueRows>
          {confidence !== undefined && (
            <ProgressBar share={confidence} label={confidenceLabel} color={`var(--${confidenceTone(confidence)})`} />
          )}
        </div>
      )}
      {ingredients.length > 0 && (
        <div className={css.group}>
          <h3 className={css.label}>{t('barcode.ingredientsText')}</h3>
          <ul className={css.badges}>
            {[...new Set(ingredients)].slice(0, MAX_CHIPS).map((name) => (
              <li key={name}>
                <Badge tone="slate">{name}</Badge>
              </li>
            ))}
          </ul>
        </div>
      )}
    </SectionCard>
  );
}
