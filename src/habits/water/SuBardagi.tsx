import { clsx } from 'clsx';
import { memo, useEffect, useId, useRef, useState } from 'react';
import css from './SuBardagi.module.css';

interface SuBardagiProps {
  filled: boolean;
  /** Its place from 0 on; the number under it. */
  index: number;
  /** How many times it was filled while somebody looked on: each new number pours once more. */
  poured?: number;
}

/** A glass of water. */
export const SuBardagi = memo(function SuBardagi({ filled, index, poured = 0 }: SuBardagiProps) {
  const glass = useRef<HTMLDivElement>(null);
  // Water is drawn only in a glass that needs it; once there, it stays and can be seen to sink.
  const [hasHeldWater, setHasHeldWater] = useState(filled);
  if (filled && !hasHeldWater) setHasHeldWater(true);
  useEffect(() => {
    if (poured > 0) glass.current?.scrollIntoView({ block: 'nearest' });
  }, [poured]);

  return (
    <div ref={glass} className={clsx(css.glass, filled && css.filled)}>
      <Drawing key={poured} hasWater={hasHeldWater} isPoured={poured > 0} />
      {index + 1}
    </div>
  );
});

const BODY = 'M4 12 9.4 76.5Q10.3 88 21 88h18q10.7 0 11.6-11.5L56 12Z';
const INSIDE = 'M7.2 14 12.3 75.6Q13 84.4 21.6 84.4h16.8q8.6 0 9.3-8.8L52.8 14Z';
/** Three waves long, so that the surface can slide. */
const SURFACE = 'M-60 3q15-6 30 0t30 0 30 0 30 0 30 0 30 0V80H-60Z';

function Drawing({ hasWater, isPoured }: { hasWater: boolean; isPoured: boolean }) {
  return (
    <svg className={clsx(css.drawing, isPoured && css.pouring)} viewBox="0 9 60 82" aria-hidden="true">
      <path className={css.body} d={BODY} />
      {hasWater && <Water />}
      <path className={css.shine} d="M13.6 20 17.4 70" />
      <path className={css.lip} d="M4 12H56" />
      {isPoured && <Drop />}
    </svg>
  );
}

function Water() {
  const id = useId();
  return (
    <g clipPath={`url(#${id}inside)`}>
      <clipPath id={`${id}inside`}>
        <path d={INSIDE} />
      </clipPath>
      <linearGradient id={`${id}water`} x1="0" y1="0" x2="0" y2="1">
        <stop offset="0" className={css.shallow} />
        <stop offset="1" className={css.deep} />
      </linearGradient>
      <g className={css.water}>
        <path className={css.behind} d={SURFACE} />
        <path className={css.surface} d={SURFACE} fill={`url(#${id}water)`} />
        <circle className={css.bubble} cx="23" cy="46" r="2.2" />
        <circle className={css.bubble} cx="36" cy="34" r="1.6" />
        <circle className={css.bubble} cx="31" cy="54" r="1.2" />
      </g>
    </g>
  );
}

const Drop = () => (
  <>
    <g className={css.splash}>
      <circle cx="22" cy="44" r="1.8" />
      <circle cx="31" cy="42" r="1.4" />
      <circle cx="39" cy="44" r="1.8" />
    </g>
    <path className={css.drop} d="M30 0q5 7 5 10.4a5 5 0 0 1-10 0Q25 7 30 0Z" />
  </>
);
