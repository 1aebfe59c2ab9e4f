/*
 * Draws one person as a button with name, email and a free third line; an empty name or email gets
 * a placeholder, so no line goes missing.
 */
import type { ReactNode } from 'react';
import { formatPoints, UNKNOWN } from '../core/i18n/format.ts';
import css from './lists.module.css';

interface PersonRowProps {
  name: string;
  email: string;
  line: ReactNode;
  /**
   * Left out, no figure is shown; a score of 0 is shown.
   */
  score?: number;
  /**
   * Left out, the button is not announced as a toggle at all.
   */
  isSelected?: boolean;
  onClick: () => void;
}

/** A member or an employee, always three lines high, as a `VirtualList` needs it. */
export function PersonRow({ name, email, line, score, isSelected, onClick }: PersonRowProps) {
  return (
    <button type="button" className={css.person} aria-pressed={isSelected} onClick={onClick}>
      <span className={css.top}>
        <span className={css.name} translate="no">
          {name || UNKNOWN}
        </span>
        {score !== undefined && <span className={css.figure}>{formatPoints(score)}</span>}
      </span>
      <span className={css.line} translate="no">
        {email || UNKNOWN}
      </span>
      <span className={css.line} translate="no">
        {line}
      </span>
    </button>
  );
}
