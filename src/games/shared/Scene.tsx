import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './Scene.module.css';

/** The backdrop of the games: sky, drifting clouds and hills behind the children. */
export function Scene({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <div className={clsx(css.scene, className)}>
      <div className={css.backdrop} aria-hidden="true">
        <i className={css.sun} />
        <i className={css.cloud} />
        <i className={clsx(css.cloud, css.far)} />
        <svg className={css.hills} viewBox="0 0 360 90" preserveAspectRatio="none" aria-hidden="true">
          <path d="M0 34Q70-6 160 30T360 14V90H0Z" fill="#c4ebc4" />
          <path d="M0 52Q110 76 210 48T360 50V90H0Z" fill="#a3dda5" />
        </svg>
      </div>
      {children}
    </div>
  );
}

/** Points that float up and fade. Give it a new `key` for each hit. */
export function PointsPop({ text, isGood, left = '50%' }: { text: string; isGood: boolean; left?: string | number }) {
  return <span className={clsx(css.pop, !isGood && css.loss)} style={{ left }} data-text={text} aria-hidden="true" />;
}
