import type { ReactNode } from 'react';
import css from './account.module.css';

interface AccountHeadProps {
  /** The app's name, when the title is another one. */
  brand?: string;
  title: ReactNode;
  subtitle?: ReactNode;
}

/** The app's sign, then what the page is for. */
export function AccountHead({ brand, title, subtitle }: AccountHeadProps) {
  return (
    <header className={css.head}>
      <img className={css.sign} src="/icon.svg" alt="" />
      {brand && <p className={css.brand}>{brand}</p>}
      <h1 className={css.title}>{title}</h1>
      {subtitle && <p className={css.subtitle}>{subtitle}</p>}
    </header>
  );
}
