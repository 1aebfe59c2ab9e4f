import { useTranslation } from 'react-i18next';
import css from './lists.module.css';

/** Stands under the first rows of a list, newest first, and says how many there are if that is not all. */
export function NewestOf({ total = 0, shown }: { total?: number; shown: number }) {
  const { t } = useTranslation();
  return total > shown && <p className={css.note}>{t('app.admin.newestOf', { shown, total })}</p>;
}
