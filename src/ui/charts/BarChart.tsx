import type { ReactNode } from 'react';
import css from './Chart.module.css';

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
  levels?: { y: number; text: string }[];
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
        <g className={css.levels}>
          {levels.map(({ y, text }) => (
            <g key={text}>
              <line x1={levelsFrom} x2={width} y1={y} y2={y} />
              <text x={levelsFrom - 8} y={y + 4}>
                {text}
              </text>
            </g>
          ))}
        </g>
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
        <g className={css.values}>
          {bars.map(
            ({ x, y, width: barWidth, text }) =>
              text && (
                <text key={x} x={x + barWidth / 2} y={y - 6}>
                  {text}
                </text>
              ),
          )}
        </g>
        <g className={css.ticks}>
          {ticks.map(({ x, text }) => (
            <text key={x} x={x} y={ticksY}>
              {text}
            </text>
          ))}
        </g>
        {children}
      </svg>
    </div>
  );
}
