import { useTranslation } from 'react-i18next';
import { formatNumber } from '../core/i18n/format.ts';
import css from './nutrition.module.css';

/** A large figure with its unit, for a hero card. */
export function KcalFigure({ value }: { value: number | undefined }) {
  const { t } = useTranslation();
  return (
    <>
      {formatNumber(value)} <span className={css.unit}>{t('common.kcal')}</span>
    </>
  );
}
