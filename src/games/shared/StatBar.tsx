import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import css from './StatBar.module.css';

interface StatBarProps {
  label: string;
  value: string;
  /** 0 to 1. */
  share: number;
  color: string;
}

/** A labelled value over its bar. */
export function StatBar({ label, value, share, color }: StatBarProps) {
  return (
    <div className={css.stat}>
      <div className={css.words}>
        <span>{label}</span> <strong>{value}</strong>
      </div>
      <ProgressBar share={share} label={label} color={color} />
    </div>
  );
}
