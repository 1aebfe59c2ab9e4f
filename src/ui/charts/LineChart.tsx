import type { ReactNode } from 'react';
import css from './Chart.module.css';
import { type ChartLevel, ChartLevels, ChartTexts } from './ChartTexts.tsx';

export interface ChartPoint {
  x: number;
  y: number;
  /** Written above the point. */
  text?: string;
}

interface LineChartProps {
  /** Drawing units. The picture takes the width of its place and keeps its shape. */
  width: number;
  height: number;
  points: ChartPoint[];
  /** The corner in which the two axes meet, and how far they reach. */
  axes?: { left: number; right: number; top: number; bottom: number };
  /** Horizontal lines, each with its value at the left end. */
  levels?: ChartLevel[];
  /** Texts under the chart, centred on `x`. Every second one gives way when they get too tight. */
  ticks?: { x: number; text: string }[];
  ticksY?: number;
  dotRadius?: number;
  /** Marks only the newest point. */
  lastDotOnly?: boolean;
  /** A colour of the theme, `var(--sky)`. */
  color?: string;
  /** What the line says, for those who hear it. */
  label: string;
  /** Further SVG, drawn on top. */
  children?: ReactNode;
}

/** Draws a line; where its points lie is each screen's own matter. */
export function LineChart({
  width,
  height,
  points,
  axes,
  levels = [],
  ticks = [],
  ticksY = height - 10,
  dotRadius = 3.5,
  lastDotOnly = false,
  color = 'var(--blue)',
  label,
  children,
}: LineChartProps) {
  const line = points.map(({ x, y }) => `${x},${y}`).join(' ');
  const first = points[0];
  const last = points.at(-1);
  const dots = lastDotOnly ? points.slice(-1) : points;
  return (
    <div className={css.frame} style={{ color }}>
      <svg className={css.chart} viewBox={`0 0 ${width} ${height}`} role="img" aria-label={label}>
        {axes && (
          <>
            <ChartLevels levels={levels} from={axes.left} to={axes.right} />
            <path className={css.axes} d={`M${axes.left} ${axes.top}V${axes.bottom}H${axes.right}`} />
          </>
        )}
        {axes && first && last && (
          <polygon className={css.area} points={`${first.x},${axes.bottom} ${line} ${last.x},${axes.bottom}`} />
        )}
        <polyline className={css.line} points={line} />
        {dotRadius > 0 && dots.map(({ x, y }) => <circle key={x} className={css.dot} cx={x} cy={y} r={dotRadius} />)}
        <ChartTexts kind="values" texts={points.map((point) => ({ ...point, y: point.y - 10 }))} width={width} />
        <ChartTexts kind="ticks" texts={ticks.map((tick) => ({ ...tick, y: ticksY }))} width={width} />
        {children}
      </svg>
    </div>
  );
}
