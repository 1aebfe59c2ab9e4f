import { formatNumber } from '../core/i18n/format.ts';
import { i18n } from '../core/i18n/i18n.ts';

export const formatKm = (km: number, digits: number) =>
  i18n.t('walkRecordsScreen.distanceValue', { value: formatNumber(km, digits) });
