import { formatNumber } from '../core/i18n/format.ts';
import { i18n } from '../core/i18n/i18n.ts';

export const formatKcal = (value: number) => `${formatNumber(value)} ${i18n.t('common.kcal')}`;
