import type { ReactNode } from 'react';
import css from './PageHead.module.css';

export interface PageHeadProps {
  /** A few words over the title. */
  eyebrow?: ReactNode;
  title: ReactNode;
  subtitle?: ReactNode;
  /** A picture or a button at the right. */
  aside?: ReactNode;
}

export function PageHead({ eyebrow, title, subtitle, aside }: PageHeadProps) {
  return (
    <header className={css.head}>
      <div className={css.top}>
        <div className={css.words}>
          {eyebrow && <p className={css.eyebrow}>{eyebrow}</p>}
          <h1 className={css.title}>{title}</h1>
        </div>
        {aside}
      </div>
      {subtitle && <p className={css.subtitle}>{subtitle}</p>}
    </header>
  );
}
