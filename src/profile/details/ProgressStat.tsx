import type { ReactNode } from 'react';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import css from './Profil.module.css';

interface ProgressStatProps {
  label: string;
  /** What `useScreenData` returns; shown while there is no `figure`. */
  status: { error: unknown; reload: () => unknown };
  figure?: {
    value: string;
    /** The reached share, 0 to 1. */
    share: number;
    /** Under the bar's end. */
    target: string;
    lines?: string[];
  };
  color: string;
  children?: ReactNode;
}

/** One figure of the day with its bar. */
export function ProgressStat({ label, status, figure, color, children }: ProgressStatProps) {
  return (
    <div className={css.stat}>
      <div className={css.statHead}>
        <h3 className={css.label}>{label}</h3>
        {figure && <p className={css.value}>{figure.value}</p>}
      </div>
      {figure ? (
        <>
          <ProgressBar share={figure.share} label={label} color={color} />
          <p className={css.target}>{figure.target}</p>
          {figure.lines && <Lines lines={figure.lines} />}
          {children}
        </>
      ) : (
        <PendingState of={status} />
      )}
    </div>
  );
}

/** Quiet lines of detail, one under the other. */
export const Lines = ({ lines }: { lines: string[] }) => (
  <div className={css.lines}>
    {lines.map((line) => (
      <p key={line}>{line}</p>
    ))}
  </div>
);
