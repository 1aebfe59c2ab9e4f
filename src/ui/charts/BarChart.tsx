import type { ReactNode } from 'react';
import css from './Chart.module.css';
import { type ChartLevel, ChartLevels, ChartTexts } from './ChartTexts.tsx';

export interface ChartBar {
  x: number;
  y: number;
  width: number;
  height: number;
  /** A colour of the theme. */
  color?: string;
  /** Written above the bar. */
  text?: string;
}

interface BarChartProps {
  /** Drawing units. The picture takes the width of its place and keeps its shape. */
  width: number;
  height: number;
  /** Where each bar lies, ranges and bars below a zero line included. */
  bars: ChartBar[];
  /** Horizontal lines, each with its value at the left end. */
  levels?: ChartLevel[];
  /** Where the horizontal lines begin; their values stand left of it. */
  levelsFrom?: number;
  /** Texts centred on `x`. Every second one gives way when they get too tight. */
  ticks?: { x: number; text: string }[];
  ticksY?: number;
  /** What the bars say, for those who hear it. */
  label: string;
  /** Further SVG, drawn on top. */
  children?: ReactNode;
}

/** Draws bars; how long they are is each screen's own matter. */
export function BarChart({
  width,
  height,
  bars,
  levels = [],
  levelsFrom = 0,
  ticks = [],
  ticksY = height - 6,
  label,
  children,
}: BarChartProps) {
  return (
    <div className={css.frame} style={{ color: 'var(--blue)' }}>
      <svg className={css.chart} viewBox={`0 0 ${width} ${height}`} role="img" aria-label={label}>
        <ChartLevels levels={levels} from={levelsFrom} to={width} />
        {bars.map((bar) => (
          <rect
            key={`${bar.x} ${bar.y}`}
            x={bar.x}
            y={bar.y}
            width={bar.width}
            height={bar.height}
            rx={Math.min(bar.width / 2, bar.height / 2, 6)}
            fill={bar.color ?? 'currentcolor'}
          />
        ))}
        <ChartTexts
          kind="values"
          texts={bars.map((bar) => ({ ...bar, x: bar.x + bar.width / 2, y: bar.y - 6 }))}
          width={width}
        />
        <ChartTexts kind="ticks" texts={ticks.map((tick) => ({ ...tick, y: ticksY }))} width={width} />
        {children}
      </svg>
    </div>
  );
}
