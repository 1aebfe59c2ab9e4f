/*
 * Offers the daily target on one wheel whose rows are TARGET_CUPS, written in litres or in
 * glasses. The chips change only the wording: the value that comes in and the one reported are
 * glasses in both modes. The wheel deals in row positions, so the value becomes an index for
 * display and glasses again on selection.
 */
import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { TargetAdvice } from '../../ui/layout/TargetAdvice.tsx';
import { WheelPicker } from '../../ui/pickers/WheelPicker.tsx';
import { cupsToLiters, litersToCups, TARGET_CUPS } from './waterRules.ts';

interface TargetValuePickerProps {
  /** In glasses. */
  value: number;
  onChange: (glasses: number) => void;
}

/** The day's target, chosen in litres or in glasses. */
export const TargetValuePicker = memo(function TargetValuePicker({ value, onChange }: TargetValuePickerProps) {
  const { t } = useTranslation();
  const [mode, setMode] = useState<'liters' | 'glasses'>('liters');
  // Writes both the current value and the rows, so the two match in either mode.
  const labelOf = (glasses: number) =>
    mode === 'liters'
      ? t('app.water.liters', { value: formatNumber(cupsToLiters(glasses), { maximumFractionDigits: 1 }) })
      : t('waterAnim.glassCountValue', { count: glasses });
  // This is -1 for a target that is not in TARGET_CUPS; the wheel then stands at the row for 3
  // litres, while the label still shows the real value.
  const selected = TARGET_CUPS.indexOf(value);
  return (
    <WheelPicker
      caption={t('waterAnim.targetLabel')}
      value={labelOf(value)}
      low
      title={t(mode === 'liters' ? 'waterAnim.targetPickerLitersTitle' : 'waterAnim.targetPickerGlassesTitle')}
      subtitle={t('waterAnim.targetModeHint')}
      wheels={[
        { rows: TARGET_CUPS.map(labelOf), selected: selected < 0 ? TARGET_CUPS.indexOf(litersToCups(3)) : selected },
      ]}
      onSelect={([index = 0]) => onChange(TARGET_CUPS[index] ?? value)}
    >
      <TargetAdvice />
      <ChoiceChips
        label={t('waterAnim.targetModeHint')}
        chips={[
          { value: 'liters', label: t('waterAnim.targetModeLiters') },
          { value: 'glasses', label: t('waterAnim.targetModeGlasses') },
        ]}
        selected={mode}
        onSelect={setMode}
      />
    </WheelPicker>
  );
});
