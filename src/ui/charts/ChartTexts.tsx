import css from './Chart.module.css';

export interface ChartText {
  x: number;
  y: number;
  text?: string;
}

/** Texts centred on `x`: the values over a chart's points, or the ticks under it. */
export const ChartTexts = ({ kind, texts }: { kind: 'values' | 'ticks'; texts: ChartText[] }) => (
  <g className={css[kind]}>
    {texts.map(
      ({ x, y, text }) =>
        text && (
          <text key={x} x={x} y={y}>
            {text}
          </text>
        ),
    )}
  </g>
);

export interface ChartLevel {
  y: number;
  text: string;
}

/** Horizontal lines, each with its value left of it. */
export const ChartLevels = ({ levels, from, to }: { levels: ChartLevel[]; from: number; to: number }) => (
  <g className={css.levels}>
    {levels.map(({ y, text }) => (
      <g key={text}>
        <line x1={from} x2={to} y1={y} y2={y} />
        <text x={from - 8} y={y + 4}>
          {text}
        </text>
      </g>
    ))}
  </g>
);
