import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './Badge.module.css';
import tones from './tones.module.css';

interface BadgeProps {
  tone?: 'blue' | 'slate' | 'success' | 'warning' | 'danger';
  children: ReactNode;
}

export function Badge({ tone = 'blue', children }: BadgeProps) {
  return <span className={clsx(css.badge, tones[tone])}>{children}</span>;
}
