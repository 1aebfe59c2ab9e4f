import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import css from './TileGrid.module.css';

interface TileGridProps {
  /** The most tiles to a row; there are fewer when the text is large. */
  perRow?: 2 | 3;
  children: ReactNode;
}

/** Equal tiles. */
export function TileGrid({ perRow = 3, children }: TileGridProps) {
  return <ul className={clsx(css.grid, perRow === 2 && css.two)}>{children}</ul>;
}

interface TileProps {
  /** An emoji, a flag, an `Icon`. */
  picture: ReactNode;
  label: ReactNode;
  /** One quiet line more. */
  line?: ReactNode;
  /** Tells of tiles that are a choice which one is chosen. */
  selected?: boolean;
  onClick: () => void;
}

export function Tile({ picture, label, line, selected, onClick }: TileProps) {
  return (
    <li className={css.cell}>
      <button type="button" className={css.tile} aria-pressed={selected} onClick={onClick}>
        <span className={css.picture} aria-hidden="true">
          {picture}
        </span>
        <span className={css.label}>{label}</span>
        {line && <span className={css.line}>{line}</span>}
      </button>
    </li>
  );
}
