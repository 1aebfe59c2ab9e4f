import { clsx } from 'clsx';
import { type CSSProperties, type ReactNode, useCallback, useState } from 'react';
import { clamp } from '../../shared/numbers.ts';
import css from './VirtualList.module.css';

interface VirtualListProps<Item> {
  /** The spoken name of the list. */
  label: string;
  items: readonly Item[];
  /** A row of cards that scrolls sideways. */
  sideways?: boolean;
  /** All rows must come out the same size: cut long texts instead of wrapping them. */
  children: (item: Item) => ReactNode;
}

/** Rows rendered beyond each edge, so that Tab and a quick scroll find one. */
const OVERSCAN = 3;
/** The longest that the box gets: see the style sheet and `--page-width`. */
const BOX_PX = { down: 520, sideways: 680 };
const GUESSED_ROW_PX = 120;

/** A list of any length in a scrolling box of its own. Only the rows in view are rendered. */
export function VirtualList<Item>({ label, items, sideways = false, children }: VirtualListProps<Item>) {
  const [rowPx, setRowPx] = useState(GUESSED_ROW_PX);
  const [scrolledRows, setScrolledRows] = useState(0);

  const measure = useCallback(
    (row: HTMLLIElement) => {
      const read = () => setRowPx((before) => (sideways ? row.offsetWidth : row.offsetHeight) || before);
      const observer = new ResizeObserver(read);
      observer.observe(row);
      return () => observer.disconnect();
    },
    [sideways],
  );

  const count = Math.ceil(BOX_PX[sideways ? 'sideways' : 'down'] / rowPx) + 2 * OVERSCAN;
  const first = clamp(scrolledRows - OVERSCAN, 0, Math.max(0, items.length - count));
  const rows = items.slice(first, first + count).map((item, offset) => ({ item, place: first + offset + 1 }));
  const space = { '--before': `${first * rowPx}px`, '--after': `${(items.length - first - rows.length) * rowPx}px` };

  return (
    <ul
      className={clsx(css.list, sideways ? css.sideways : css.down)}
      style={space as CSSProperties}
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a box that scrolls must be reachable by keyboard
      tabIndex={0}
      onScroll={({ currentTarget: box }) =>
        setScrolledRows(Math.floor((sideways ? box.scrollLeft : box.scrollTop) / rowPx))
      }
    >
      {rows.map(({ item, place }) => (
        <li
          key={place}
          ref={place === first + 1 ? measure : undefined}
          aria-posinset={place}
          aria-setsize={items.length}
        >
          {children(item)}
        </li>
      ))}
    </ul>
  );
}
