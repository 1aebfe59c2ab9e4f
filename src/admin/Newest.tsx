import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import css from './lists.module.css';

interface NewestProps<Row> {
  /** Newest first. */
  of: Row[];
  most: number;
  children: (rows: Row[]) => ReactNode;
}

/** The first rows of a list, and how many there are if that is not all. */
export function Newest<Row>({ of: rows, most, children }: NewestProps<Row>) {
  const { t } = useTranslation();
  return (
    <>
      {children(rows.slice(0, most))}
      {rows.length > most && <p className={css.note}>{t('app.admin.newestOf', { shown: most, total: rows.length })}</p>}
    </>
  );
}
