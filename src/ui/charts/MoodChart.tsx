import { useLayoutEffect, useRef } from 'react';
import { formatNumber } from '../../core/i18n/format.ts';
import css from './MoodChart.module.css';

interface MoodChartProps {
  /** Oldest first. `emoji` and `name` are those of the day's first mood. */
  days: { day: number; count: number; emoji?: string; name?: string }[];
  label: string;
}

const HIGHEST_PX = 96;
const LOWEST_PX = 22;

/** One bar a day, as high as its number of moods. It scrolls sideways and opens on the newest day. */
export function MoodChart({ days, label }: MoodChartProps) {
  const strip = useRef<HTMLOListElement>(null);
  useLayoutEffect(() => {
    if (days.length > 0) strip.current?.scrollTo({ left: strip.current.scrollWidth, behavior: 'instant' });
  }, [days.length]);
  const scale = Math.max(1, ...days.map(({ count }) => count));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling strip must be reachable by keyboard
    <ol ref={strip} className={css.strip} aria-label={label} tabIndex={0}>
      {days.map(({ day, count, emoji = '•', name }) => (
        <li key={day}>
          <span className={css.day}>{formatNumber(day)}</span>
          <span className={css.bar} style={{ height: Math.max(LOWEST_PX, (count / scale) * HIGHEST_PX) }}>
            {formatNumber(count)}
          </span>
          <span className={css.emoji} role="img" aria-label={name ?? emoji}>
            {emoji}
          </span>
        </li>
      ))}
    </ol>
  );
}
