import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';

/** "72" or "72.5"; "-" for an unset figure. */
export const formatFigure = (value: number) => formatNumber(value || null, { maximumFractionDigits: 1 });

/** "79.6 kg", or as a change "+0.4 kg". */
export function formatKg(weight: number | null, signDisplay: 'auto' | 'exceptZero' = 'auto'): string {
  if (weight === null) return UNKNOWN;
  const digits = { minimumFractionDigits: 1, maximumFractionDigits: 1, signDisplay };
  return i18n.t('body.historyWeightValue', { weight: formatNumber(weight, digits) });
}
