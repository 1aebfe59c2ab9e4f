import { clsx } from 'clsx';
import css from './Chart.module.css';

export interface ChartText {
  x: number;
  y: number;
  text?: string;
}

interface ChartTextsProps {
  kind: 'values' | 'ticks';
  texts: ChartText[];
  /** The chart's width in drawing units, for texts of which every second one may give way. */
  width?: number;
}

/** So many letters of a tick fit side by side into a chart on a small phone. */
const LETTERS_ACROSS = 57;

/** Chinese, Japanese and Korean letters take the room of two. */
const widthOf = (text: string) => text.length + (text.match(/[\u1100-\u11ff\u3040-\u9fff\uac00-\ud7af]/g)?.length ?? 0);

/** Whether neighbours would touch: some languages write a short date with twice as many letters as others. */
const areTight = (texts: ChartText[], width: number) =>
  texts.some(({ x, text = '' }, i) => {
    const next = texts[i + 1];
    if (!next?.text) return false;
    return ((next.x - x) / width) * LETTERS_ACROSS < (widthOf(text) + widthOf(next.text)) / 2 + 0.3;
  });

/** Texts centred on `x`: the values over a chart's points, or the ticks under it. */
export const ChartTexts = ({ kind, texts, width }: ChartTextsProps) => (
  <g className={clsx(css[kind], width && areTight(texts, width) && css.tight)}>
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
