import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { PageHead, type PageHeadProps } from './PageHead.tsx';
import css from './ScreenBody.module.css';

interface ScreenBodyProps extends Partial<PageHeadProps> {
  /** For a few fields: they look lost in a wide column. */
  narrow?: boolean;
  /** For screens that are used at a desk, with their cards in `Columns`. */
  wide?: boolean;
  children: ReactNode;
}

/** The page of a screen: its head, then its cards in one column with an even rhythm. */
export function ScreenBody({ children, title, narrow = false, wide = false, ...head }: ScreenBodyProps) {
  return (
    <main className={clsx(css.body, narrow && css.narrow, wide && css.wide)}>
      {title && <PageHead title={title} {...head} />}
      {children}
    </main>
  );
}

/** Two stacks of cards: side by side in a desktop window, else the first above the second. */
export function Columns({ first, second }: { first: ReactNode; second: ReactNode }) {
  return (
    <div className={css.columns}>
      <div className={css.column}>{first}</div>
      <div className={css.column}>{second}</div>
    </div>
  );
}
