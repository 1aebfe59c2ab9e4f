import type { ReactNode } from 'react';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import css from './Profil.module.css';

interface ProgressStatProps {
  label: string;
  value: string;
  /** The reached share, 0 to 1. */
  share: number;
  /** Under the bar's end. */
  target: string;
  lines?: string[];
  color: string;
  children?: ReactNode;
}

/** One figure of the day with its bar. */
export function ProgressStat({ label, value, share, target, lines, color, children }: ProgressStatProps) {
  return (
    <div className={css.stat}>
      <div className={css.statHead}>
        <h3 className={css.label}>{label}</h3>
        <p className={css.value}>{value}</p>
      </div>

      <ProgressBar share={share} label={label} color={color} />
      <p className={css.target}>{target}</p>
      {lines && <Lines lines={lines} />}
      {children}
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
