import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import type { BodyMetricsState } from '../../core/records/body/bodyMetrics.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { TargetAdvice } from '../../ui/layout/TargetAdvice.tsx';
import { WheelPicker } from '../../ui/pickers/WheelPicker.tsx';
import { formatFigure, formatKg } from './formatWeight.ts';
import type { BodyFields } from './useBodyGoal.ts';
import css from './weight.module.css';
import { createNumberOptions, figuresOf, formatWeightValue, nearestIndex, parseWeightParts } from './weightRules.ts';

const HEIGHTS = createNumberOptions(120, 230);
const KILOS = createNumberOptions(30, 220);
const TENTHS = createNumberOptions(0, 9);

interface WeightPickerFieldProps {
  label: string;
  value: string;
  /** Where the kilograms open while there is no value. */
  suggestion: string;
  hint?: string;
  onChange: (value: string) => void;
}

function WeightPickerField({ label, value, suggestion, hint, onChange }: WeightPickerFieldProps) {
  const { t } = useTranslation();
  const { kilos, tenths } = value ? parseWeightParts(value) : { ...parseWeightParts(suggestion), tenths: 0 };
  return (
    <WheelPicker
      caption={label}
      value={value ? formatKg(kilos + tenths / 10) : UNKNOWN}
      hint={hint}
      subtitle={t('body.weightPickerModalSubtitle')}
      wheels={[
        { rows: KILOS.map(String), selected: nearestIndex(KILOS, kilos) },
        {
          label: t('app.weight.grams'),
          rows: TENTHS.map((tenth) => t('body.gramLabel', { grams: tenth * 100 })),
          selected: tenths,
        },
      ]}
      onSelect={([kilo = 0, tenth = 0]) => onChange(formatWeightValue(KILOS[kilo] as number, tenth))}
    />
  );
}

interface MeasurementCardProps {
  state: BodyMetricsState;
  /** The same without the sample of the demo. */
  own: BodyMetricsState;
  stored: BodyMetricsState;
  /** Not saved yet. */
  picked?: BodyFields;
  onPick: (fields: BodyFields) => void;
  onSave: () => void;
  onResetStart: () => void;
}

export function MeasurementCard({ state, own, stored, picked, onPick, onSave, onResetStart }: MeasurementCardProps) {
  const { t } = useTranslation();
  const { height } = figuresOf(state);
  const inCm = (value: string) => t('app.weight.cm', { value });
  const whatIsStored = (field: keyof BodyFields, value: string) => {
    if (picked?.[field]) return stored[field] && t('app.unsaved.stored', { value });
    return state[field] && !own[field] ? t('app.body.sample') : undefined;
  };
  const weightField = (field: 'currentWeight' | 'targetWeight' | 'startWeight', label: string) => (
    <WeightPickerField
      label={label}
      value={state[field]}
      suggestion={state.currentWeight}
      hint={whatIsStored(field, formatKg(Number(stored[field])))}
      onChange={(value) => onPick({ [field]: value })}
    />
  );
  return (
    <SectionCard>
      <div className={css.fields}>
        <WheelPicker
          caption={t('body.height')}
          value={height ? inCm(formatFigure(height)) : UNKNOWN}
          hint={whatIsStored('heightCm', inCm(formatFigure(figuresOf(stored).height)))}
          subtitle={t('body.pickerModalSubtitle')}
          wheels={[{ rows: HEIGHTS.map((cm) => inCm(formatNumber(cm))), selected: nearestIndex(HEIGHTS, height) }]}
          onSelect={([index = 0]) => onPick({ heightCm: String(HEIGHTS[index]) })}
        />
        {weightField('currentWeight', t('body.currentWeight'))}
        {weightField('targetWeight', t('body.targetWeight'))}
        {weightField('startWeight', t('body.startWeight'))}
      </div>
      <TargetAdvice />
      {picked && <StatusLine tone="warning">{t('app.unsaved.note')}</StatusLine>}
      <RaisedButton onClick={onSave}>{t('body.saveMeasurement')}</RaisedButton>
      <RaisedButton look="soft" tone="light" onClick={onResetStart}>
        {t('body.updateStart')}
      </RaisedButton>
    </SectionCard>
  );
}
