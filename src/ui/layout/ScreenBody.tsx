import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { PageHead, type PageHeadProps } from './PageHead.tsx';
import css from './ScreenBody.module.css';

interface ScreenBodyProps extends Partial<PageHeadProps> {
  /** For a few fields: they look lost in a wide column. */
  narrow?: boolean;
  children: ReactNode;
}

/** The page of a screen: its head, then its cards in one column with an even rhythm. */
export function ScreenBody({ children, title, narrow = false, ...head }: ScreenBodyProps) {
  return (
    <main className={clsx(css.body, narrow && css.narrow)}>
      {title && <PageHead title={title} {...head} />}
      {children}
    </main>
  );
}
