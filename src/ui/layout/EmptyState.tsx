import type { ReactNode } from 'react';
import css from './EmptyState.module.css';

interface EmptyStateProps {
  /** One emoji or an `Icon`. */
  picture?: ReactNode;
  title?: string;
  text: ReactNode;
  /** The button that changes it. */
  action?: ReactNode;
}

export function EmptyState({ picture, title, text, action }: EmptyStateProps) {
  return (
    <div className={css.empty}>
      {picture && (
        <span className={css.picture} aria-hidden="true">
          {picture}
        </span>
      )}
      {title && <h3 className={css.title}>{title}</h3>}
      <p className={css.text}>{text}</p>
      {action}
    </div>
  );
}
