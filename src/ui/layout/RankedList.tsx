import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { formatNumber } from '../../core/i18n/format.ts';
import { ProgressBar } from '../charts/ProgressBar.tsx';
import css from './RankedList.module.css';

/** A place in a ranking, counted from 1: gold, silver and bronze for the first three. */
export function Medal({ place }: { place: number }) {
  return <span className={clsx(css.medal, [css.gold, css.silver, css.bronze][place - 1])}>{formatNumber(place)}</span>;
}

export function RankedList({ children, label }: { children: ReactNode; label?: string }) {
  return (
    <ol className={css.list} aria-label={label}>
      {children}
    </ol>
  );
}

interface RankedRowProps {
  /** Counted from 1; undefined for who is listed without a place. */
  place: number | undefined;
  name: string;
  /** Before the name: a flag, an avatar. */
  picture?: ReactNode;
  /** Under the name. */
  line?: ReactNode;
  /** At the right end: the score, a badge. */
  value?: ReactNode;
  /** Under the value: its unit. */
  valueHint?: ReactNode;
  /** 0 to 1, drawn as a bar. */
  share?: number;
  /** Highlights the row. The caller passes "You" as the name. */
  isOwn?: boolean;
  /** Details under the row, at full width. */
  children?: ReactNode;
}

export function RankedRow({ place, name, picture, line, value, valueHint, share, isOwn, children }: RankedRowProps) {
  return (
    <li className={clsx(css.row, isOwn && css.own)} aria-current={isOwn || undefined}>
      <div className={css.main}>
        {place && <Medal place={place} />}
        {picture}
        <div className={css.words}>
          <span className={css.name}>{name}</span>
          {line && <span className={css.line}>{line}</span>}
        </div>
        {value !== undefined && (
          <div className={css.end}>
            <span className={css.value}>{value}</span>
            {valueHint && <span className={css.valueHint}>{valueHint}</span>}
          </div>
        )}
      </div>
      {share !== undefined && <ProgressBar share={share} label={name} size="thin" />}
      {children}
    </li>
  );
}
