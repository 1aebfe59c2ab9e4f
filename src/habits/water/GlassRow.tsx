import { clsx } from 'clsx';
import css from './GlassRow.module.css';
import { SuBardagi } from './SuBardagi.tsx';

interface GlassRowProps {
  filled: number;
  total: number;
  /** How many times each glass was filled while somebody looked on. */
  pours: number[];
}

/** The day as glasses. The same figures stand beside them in words, so nobody has to hear every glass. */
export function GlassRow({ filled, total, pours }: GlassRowProps) {
  return (
    <div className={clsx(css.row, filled > total && css.above)} aria-hidden="true">
      {Array.from({ length: total }, (_, index) => (
        <SuBardagi
          // biome-ignore lint/suspicious/noArrayIndexKey: a glass is its place
          key={index}
          index={index}
          filled={index < filled}
          poured={pours[index]}
        />
      ))}
    </div>
  );
}
