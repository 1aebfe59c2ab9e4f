import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './SectionCard.module.css';

interface SectionCardProps {
  title?: ReactNode;
  /** Stands beside the title: a count, a badge, a link, a spinner. */
  aside?: ReactNode;
  /** One quiet line under the title. */
  hint?: ReactNode;
  tone?: 'plain' | 'blue' | 'success' | 'warning' | 'danger';
  className?: string;
  children?: ReactNode;
}

export function SectionCard({ title, aside, hint, tone = 'plain', className, children }: SectionCardProps) {
  return (
    <section className={clsx(css.card, css[tone], className)}>
      {(title || aside) && (
        <div className={css.head}>
          {title && <h2 className={css.title}>{title}</h2>}
          {aside}
        </div>
      )}
      {hint && <p className={css.hint}>{hint}</p>}
      {children}
    </section>
  );
}
