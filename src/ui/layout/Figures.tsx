import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { ProgressBar } from '../charts/ProgressBar.tsx';
import css from './Figures.module.css';

/** Figures side by side: as many to a row as said, fewer when the text is large. */
export function Figures({ perRow = 3, children }: { perRow?: 2 | 3 | 6 | 7; children: ReactNode }) {
  return <dl className={clsx(css.figures, css[`by${perRow}`])}>{children}</dl>;
}

interface FigureProps {
  value: ReactNode;
  label: string;
  /** A small line under the label. */
  hint?: ReactNode;
  /** An emoji or an `Icon` over the value. */
  picture?: ReactNode;
  /** The reached share, 0 to 1, drawn as a bar. */
  share?: number;
  highlight?: boolean;
}

export function Figure({ value, label, hint, picture, share, highlight = false }: FigureProps) {
  return (
    <div className={clsx(css.figure, highlight && css.highlight)}>
      <dt className={css.label}>{label}</dt>
      <dd className={css.value}>
        {picture && (
          <span className={css.picture} aria-hidden="true">
            {picture}
          </span>
        )}
        {value}
      </dd>
      {(hint || share !== undefined) && (
        <dd className={css.more}>
          {hint && <span>{hint}</span>}
          {share !== undefined && <ProgressBar share={share} label={label} size="thin" />}
        </dd>
      )}
    </div>
  );
}
