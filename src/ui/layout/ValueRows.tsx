import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './ValueRows.module.css';

/** Labels with their values at the right, one under the other. */
export function ValueRows({ children }: { children: ReactNode }) {
  return <dl>{children}</dl>;
}

interface ValueRowProps {
  label: ReactNode;
  value: ReactNode;
  /** A quiet line under both. */
  description?: ReactNode;
  tone?: 'success' | 'warning' | 'danger';
}

export function ValueRow({ label, value, description, tone }: ValueRowProps) {
  return (
    <div className={css.row}>
      <dt className={css.label}>{label}</dt>
      <dd className={clsx(css.value, tone && css[tone])}>{value}</dd>
      {description && <dd className={css.description}>{description}</dd>}
    </div>
  );
}
