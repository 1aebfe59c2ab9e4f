import type { ReactNode } from 'react';
import css from './TileGrid.module.css';

/** Equal tiles, at most three to a row, fewer when the text is large. */
export function TileGrid({ children }: { children: ReactNode }) {
  return <ul className={css.grid}>{children}</ul>;
}

interface TileProps {
  /** An emoji or an `Icon`. */
  picture: ReactNode;
  label: string;
  onClick: () => void;
}

export function Tile({ picture, label, onClick }: TileProps) {
  return (
    <li className={css.cell}>
      <button type="button" className={css.tile} onClick={onClick}>
        <span className={css.picture} aria-hidden="true">
          {picture}
        </span>
        <span className={css.label}>{label}</span>
      </button>
    </li>
  );
}
