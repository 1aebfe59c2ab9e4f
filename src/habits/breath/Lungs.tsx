import { clsx } from 'clsx';
import type { BreathPhase } from './breathRules.ts';
import css from './Lungs.module.css';

const LUNG = 'M52 36c0-9-7-11-13-6C26 41 15 62 14 88c0 11 7 16 16 13l13-5c6-2 9-7 9-14z';
const BRONCHI = 'M60 10v36c0 7-8 11-17 15l-11 14m11-14 1 17';
const MIRRORED = 'matrix(-1 0 0 1 120 0)';

/** Lungs and a bar that fill and empty over the phase's seconds. Without a phase they rest. */
export function Lungs({ phase, seconds }: { phase?: BreathPhase; seconds: number }) {
  return (
    <div
      className={clsx(css.stage, phase && css[phase])}
      style={{ animationDuration: `${seconds}s` }}
      aria-hidden="true"
    >
      <div className={css.picture}>
        <span className={css.ring} />
        <span className={css.glow} />
        <svg className={css.lungs} viewBox="0 0 120 112" aria-hidden="true">
          <path d={LUNG} />
          <path d={LUNG} transform={MIRRORED} />
          <path className={css.bronchi} d={BRONCHI} />
          <path className={css.bronchi} d={BRONCHI} transform={MIRRORED} />
        </svg>
      </div>
      <div className={css.track}>
        <span />
      </div>
    </div>
  );
}
