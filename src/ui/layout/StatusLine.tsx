import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './StatusLine.module.css';
import tones from './tones.module.css';

interface StatusLineProps {
  tone?: 'info' | 'success' | 'warning' | 'danger';
  children: ReactNode;
}

/** A tinted line that tells how things stand. Screen readers announce its changes. */
export function StatusLine({ tone = 'info', children }: StatusLineProps) {
  return (
    <p className={clsx(css.line, tones[tone === 'info' ? 'blue' : tone])} role={tone === 'danger' ? 'alert' : 'status'}>
      {children}
    </p>
  );
}
