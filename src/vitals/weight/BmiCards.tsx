import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import shared from '../vitals.module.css';
import css from './weight.module.css';
import { bmiLabelKey, bmiMarkerOffsetPercent, calculateBmi, healthyWeightRange } from './weightRules.ts';

const BANDS = [
  { key: 'low', from: 0, color: 'var(--sky)', rangeKey: 'body.bmiRangeUnder' },
  { key: 'ideal', from: 18.5, color: '#3fb489', rangeKey: 'body.bmiRangeIdeal' },
  { key: 'high', from: 25, color: '#f2bb30', rangeKey: 'body.bmiRangeOver' },
  { key: 'obesity', from: 30, color: '#ee7d43', rangeKey: 'body.bmiRangeObesity' },
];
const TONES = { pending: 'slate', low: 'blue', ideal: 'success', high: 'warning', obesity: 'danger' } as const;

const placeOf = (bmi: number) => `${bmiMarkerOffsetPercent(bmi)}%`;

/** Each band begins at its place on the scale, so that the marker always stands on its own colour. */
function BmiScale({ bmi }: { bmi: number }) {
  return (
    <div className={css.scale} aria-hidden="true">
      <div className={css.bands}>
        {BANDS.map(({ key, from, color }) => (
          <span key={key} style={{ left: placeOf(from), background: color }} />
        ))}
      </div>
      {bmi > 0 && <span className={css.marker} style={{ left: placeOf(bmi) }} />}
      {BANDS.slice(1).map(({ key, from }) => (
        <span key={key} className={css.edge} style={{ left: placeOf(from) }}>
          {formatNumber(from, { maximumFractionDigits: 1 })}
        </span>
      ))}
    </div>
  );
}

export function BmiCard({ weight, height }: { weight: number; height: number }) {
  const { t } = useTranslation();
  const bmi = calculateBmi(weight, height);
  const band = bmiLabelKey(bmi);
  const { min, max } = healthyWeightRange(height);
  return (
    <SectionCard title={t('body.bmiInfoLabel')}>
      <div className={shared.pulse}>
        <p className={shared.figure}>{formatNumber(bmi || null, 1)}</p>
        <Badge tone={TONES[band]}>{t(`body.bmiStatus.${band}`)}</Badge>
      </div>
      <BmiScale bmi={bmi} />
      <ul className={css.legend}>
        {BANDS.map(({ key, color }) => (
          <li key={key} className={css.band}>
            <span className={css.dot} style={{ background: color }} />
            {t(`body.bmiStatus.${key}`)}
          </li>
        ))}
      </ul>
      <ValueRows>
        <ValueRow label={t('body.height')} value={formatNumber(height || null, 1)} />
        <ValueRow
          label={t('body.recommendedWeight')}
          value={height ? `${formatNumber(min, 1)} - ${formatNumber(max, 1)}` : UNKNOWN}
        />
      </ValueRows>
    </SectionCard>
  );
}

export function BmiInfoCard() {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('body.idealBmiTitle')} hint={t('body.idealBmiBody')}>
      <ul className={shared.lines}>
        {BANDS.map(({ key, color, rangeKey }) => (
          <li key={key} className={css.band}>
            <span className={css.dot} style={{ background: color }} />
            {t(rangeKey)}
          </li>
        ))}
      </ul>
      <p className={shared.note}>{t('body.bmiInfoNote')}</p>
    </SectionCard>
  );
}
