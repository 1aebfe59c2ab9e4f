import type { ReactNode } from 'react';
import css from './HeroCard.module.css';

interface HeroCardProps {
  eyebrow?: ReactNode;
  /** One very large figure. */
  figure?: ReactNode;
  /** Or a line of words; beside a figure it says what the figure is. */
  headline?: ReactNode;
  text?: ReactNode;
  /** At the left of the headline: an avatar, a medal. */
  picture?: ReactNode;
  /** At the right end of the first line: a badge, a small button. */
  aside?: ReactNode;
  children?: ReactNode;
}

/** The one card of a screen that is seen first. */
export function HeroCard({ eyebrow, figure, headline, text, picture, aside, children }: HeroCardProps) {
  return (
    <section className={css.hero}>
      {(eyebrow || aside) && (
        <div className={css.top}>
          <p className={css.eyebrow}>{eyebrow}</p>
          {aside}
        </div>
      )}
      <div className={css.middle}>
        {picture && (
          <span className={css.picture} aria-hidden="true">
            {picture}
          </span>
        )}
        <div className={css.words}>
          {figure !== undefined && <p className={css.figure}>{figure}</p>}
          {headline && <h1 className={css.headline}>{headline}</h1>}
          {text && <div className={css.text}>{text}</div>}
        </div>
      </div>
      {children}
    </section>
  );
}
