import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './Podium.module.css';
import { Medal } from './RankedList.tsx';

export interface PodiumEntry {
  key: string;
  name: string;
  /** Where entries share one; by default their order. */
  place?: number;
  value: ReactNode;
  /** Under the value. */
  line?: ReactNode;
  /** An emoji or a flag; the name's initial by default. */
  picture?: ReactNode;
  isOwn?: boolean;
}

/** The first three entries, the best on the left. */
export function Podium({ entries, label }: { entries: PodiumEntry[]; label?: string }) {
  return (
    <ol className={css.podium} aria-label={label}>
      {entries.slice(0, 3).map(({ key, name, value, line, picture, isOwn, ...entry }, index) => {
        const place = entry.place ?? index + 1;
        return (
          <li key={key} className={clsx(css.place, isOwn && css.own)} aria-current={isOwn || undefined}>
            <span className={css.picture} aria-hidden="true">
              {picture ?? [...name.trim()][0]}
            </span>
            <span className={css.name}>{name}</span>
            <div className={clsx(css.step, [css.first, css.second][place - 1])}>
              <Medal place={place} />
              <span className={css.value}>{value}</span>
              {line && <span className={css.line}>{line}</span>}
            </div>
          </li>
        );
      })}
    </ol>
  );
}
