import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './PreviewCard.module.css';

interface PreviewCardProps {
  emoji: string;
  /** How the emoji shows that it lives. */
  motion: 'blink' | 'beat' | 'ring' | 'drip' | 'snap' | 'step';
  title: string;
  /** Said under the title. */
  line?: string;
  /** A small picture at the right of title and line. */
  picture?: ReactNode;
  children?: ReactNode;
}

export function PreviewCard({ emoji, motion, title, line, picture, children }: PreviewCardProps) {
  return (
    <SectionCard className={css.card}>
      <div className={css.head}>
        <div className={css.words}>
          <h2 className={css.title}>
            <span className={clsx(css.emoji, css[motion])}>{emoji}</span> {title}
          </h2>
          {line && <p className={css.line}>{line}</p>}
        </div>
        {picture}
      </div>
      {children}
    </SectionCard>
  );
}
