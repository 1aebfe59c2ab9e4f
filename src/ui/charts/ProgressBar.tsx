import { clsx } from 'clsx';
import css from './ProgressBar.module.css';

interface ProgressBarProps {
  /** The reached share, 0 to 1; more fills the bar as well. */
  share: number;
  /** What progresses, for those who hear it. */
  label: string;
  /** The smallest part that is drawn once something has been reached, so that a beginning can be seen. */
  least?: number;
  /** A colour of the theme, `var(--sky)`. */
  color?: string;
  size?: 'thin' | 'normal' | 'thick';
}

export function ProgressBar({ share, label, least = 0, color, size = 'normal' }: ProgressBarProps) {
  const reached = Math.min(Math.max(share || 0, 0), 1);
  const drawn = reached > 0 ? Math.max(reached, least) : 0;
  return (
    <div
      className={clsx(css.bar, css[size])}
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(reached * 100)}
    >
      <div className={css.filled} style={{ translate: `${(drawn - 1) * 100}%`, background: color }} />
    </div>
  );
}
