/*
 * Draws the jumping figure and a +1 that pops up beside it. The jump count is its single input,
 * and memo lets it skip the renders that a new sensor sample causes while the count stays the
 * same.
 */
import { clsx } from 'clsx';
import { memo } from 'react';
import { formatNumber, joined } from '../../core/i18n/format.ts';
import { PointsPop, Scene } from '../shared/Scene.tsx';
import css from './JumpScene.module.css';

/** A figure that skips once for each counted jump. */
export const JumpScene = memo(function JumpScene({ count }: { count: number }) {
  // The count is the key of the svg, so each jump mounts a new figure and its hop starts afresh.
  // At 0 the hop class and the +1 are left out. The pop- prefix keeps the two sibling keys
  // distinct.
  return (
    <Scene className={css.scene}>
      <i className={css.shadow} />
      <svg key={count} className={clsx(css.figure, count > 0 && css.hop)} viewBox="0 0 140 160" aria-hidden="true">
        <g fill="none" strokeLinecap="round" strokeLinejoin="round">
          <path className={css.rope} d="M24 86C4-18 136-18 116 86" stroke="#e0556a" strokeWidth="3" />
          <path d="M63 108 60 146M77 108 80 146" stroke="#3f6190" strokeWidth="12" />
          <path d="M53 152h8M79 152h8" stroke="#fff" strokeWidth="10" />
          <path d="M56 72 42 88 26 88M84 72 98 88 114 88" stroke="#f2bd94" strokeWidth="9" />
          <rect x="53" y="62" width="34" height="50" rx="13" fill="#2d6cdf" />
          <circle cx="70" cy="44" r="18" fill="#f2bd94" />
          <path d="M51 43a19 19 0 0 1 38 0q-12-2-19-9-7 7-19 9Z" fill="#4a3428" />
          <path d="M63 45v1M77 45v1" stroke="#102033" strokeWidth="4" />
          <path d="M64 52q6 5 12 0" stroke="#102033" strokeWidth="2" />
        </g>
      </svg>
      {count > 0 && <PointsPop key={`pop-${count}`} text={joined(`+${formatNumber(1)}`)} isGood left="76%" />}
    </Scene>
  );
});
