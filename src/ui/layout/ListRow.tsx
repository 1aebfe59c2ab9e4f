import { mdiChevronRight } from '@mdi/js';
import type { ReactNode } from 'react';
import { Icon } from './Icon.tsx';
import css from './ListRow.module.css';

/** Rows with fine lines between them. */
export function RowList({ children, label }: { children: ReactNode; label?: string }) {
  return (
    <ul className={css.list} aria-label={label}>
      {children}
    </ul>
  );
}

interface ListRowProps {
  /** An emoji, an `Icon`, a picture or a place number. */
  picture?: ReactNode;
  title: ReactNode;
  line?: ReactNode;
  /** At the right end: a figure, a badge, the one button of the row. */
  value?: ReactNode;
  /** Makes the whole row one button. */
  onClick?: () => void;
  /** Buttons of the row, under its words. */
  children?: ReactNode;
}

export function ListRow({ picture, title, line, value, onClick, children }: ListRowProps) {
  const content = (
    <>
      {picture && <span className={css.picture}>{picture}</span>}
      <span className={css.words}>
        <span className={css.title}>{title}</span>
        {line && <span className={css.line}>{line}</span>}
      </span>
      {(value || onClick) && (
        <span className={css.end}>
          {value && <span className={css.value}>{value}</span>}
          {onClick && <Icon path={mdiChevronRight} className={css.sign} />}
        </span>
      )}
    </>
  );
  return (
    <li className={css.item}>
      {onClick ? (
        <button type="button" className={css.row} onClick={onClick}>
          {content}
        </button>
      ) : (
        <div className={css.row}>{content}</div>
      )}
      {children && <div className={css.buttons}>{children}</div>}
    </li>
  );
}
