import { formatNumber } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { BarChart } from '../../ui/charts/BarChart.tsx';
import { ChartTexts } from '../../ui/charts/ChartTexts.tsx';
import { LineChart } from '../../ui/charts/LineChart.tsx';
import { formatScore, formatSleepDurationLabel } from '../sleepFormat.ts';

export interface ChartNight {
  value: number;
  /** Under the chart; only some are shown when there are many. */
  tick: string;
  subTick?: string;
}

interface ChartProps {
  title: string;
  nights: ChartNight[];
}

const WIDTH = 320;
const PLOT = { left: 28, right: WIDTH - 10, top: 18, bottom: 150 }; // the last label needs room too
const TICKS_Y = 168;
const MAX_TICKS = 7;
/** Up to so many nights have room for their values. */
const MAX_LABELLED = 12;
const SCORE_COLOR = '#f57d14';

const yOf = (share: number) => PLOT.bottom - Math.min(share, 1) * (PLOT.bottom - PLOT.top);

/** What the charts share: a slot for each night with its value in writing, and the axis texts. */
function layOut(
  { title, nights }: ChartProps,
  top: number,
  levels: [number, string][],
  describe: (value: number) => string,
  write = describe,
) {
  const slot = (PLOT.right - PLOT.left) / nights.length;
  const isLabelled = ({ value }: ChartNight) => value > 0 && nights.length <= MAX_LABELLED;
  const marks = nights.map((night, i) => ({
    ...night,
    x: PLOT.left + (i + 0.5) * slot,
    y: yOf(night.value / top),
    text: isLabelled(night) ? write(night.value) : undefined,
  }));
  const step = Math.ceil(nights.length / MAX_TICKS);
  const ticked = marks.filter((_, i) => (nights.length - 1 - i) % step === 0); // counted from today
  const described = nights.filter(isLabelled).map(({ tick, value }) => `${tick}: ${describe(value)}`);
  return {
    slot,
    marks,
    frame: {
      width: WIDTH,
      height: TICKS_Y + (nights[0]?.subTick ? 18 : 4),
      ticksY: TICKS_Y,
      ticks: ticked.map(({ x, tick }) => ({ x, text: tick })),
      levels: levels.map(([value, text]) => ({ y: yOf(value / top), text })),
      label: [title, ...described].join('. '),
    },
    subTicks: (
      <ChartTexts kind="ticks" texts={ticked.map(({ x, subTick }) => ({ x, y: TICKS_Y + 14, text: subTick }))} />
    ),
  };
}

/** A night without a score is a grey dot on the axis, which the line passes by. */
export function ScoreChart(props: ChartProps) {
  const levels = [0, 25, 50, 75, 100].map((value): [number, string] => [value, formatNumber(value)]);
  const { slot, marks, frame } = layOut(props, 100, levels, formatScore, formatNumber);
  const radius = Math.min(4, slot / 3);
  return (
    <LineChart {...frame} axes={PLOT} points={marks.filter(({ value }) => value > 0)} color={SCORE_COLOR} dotRadius={0}>
      {marks.map(({ x, y, value }) =>
        value > 0 ? (
          <circle key={x} cx={x} cy={y} r={Math.max(radius, 1.5)} fill={SCORE_COLOR} />
        ) : (
          <circle key={x} cx={x} cy={y} r={radius * 0.75} fill="#d4dce7" />
        ),
      )}
    </LineChart>
  );
}

function toBars({ slot, marks }: ReturnType<typeof layOut>, colorOf: (value: number) => string) {
  const width = Math.min(18, slot < 2 ? slot : 0.6 * slot);
  return marks.map(({ x, y, value, text }) => {
    const height = value > 0 ? Math.max(PLOT.bottom - y, 5) : 2;
    const color = value > 0 ? colorOf(value) : '#d9e5f2';
    return { x: x - width / 2, y: PLOT.bottom - height, width, height, color, text };
  });
}

const highest = ({ nights }: ChartProps) => Math.max(0, ...nights.map(({ value }) => value));

/** "7:05": with their units, the durations of neighbouring bars overlap in most languages. */
const asHoursAndMinutes = (minutes: number) =>
  `${Math.floor(Math.round(minutes) / 60)}:${String(Math.round(minutes) % 60).padStart(2, '0')}`;

export function DurationChart(props: ChartProps) {
  const top = Math.max(1, Math.ceil(highest(props) / 120)) * 120;
  const step = top > 240 ? 120 : 60;
  const levels = Array.from({ length: top / step + 1 }, (_, i): [number, string] => [
    i * step,
    i === 0 ? '0' : `${(i * step) / 60}${i18n.t('sleepAnalysis.units.hourShort')}`,
  ]);
  const layout = layOut(props, top, levels, formatSleepDurationLabel, asHoursAndMinutes);
  return <BarChart {...layout.frame} levelsFrom={PLOT.left} bars={toBars(layout, () => '#4a7ab8')} />;
}

/** Minutes of snoring; nights above `heavyAbove` are darker. */
export function SnoreChart({ heavyAbove, ...props }: ChartProps & { heavyAbove: number }) {
  const top = Math.max(1, Math.ceil(highest(props) / 10)) * 10;
  const levels = [0, top / 2, top].map((value): [number, string] => [value, formatNumber(value)]);
  const layout = layOut(props, top, levels, (minutes) => formatNumber(minutes, 1));
  const bars = toBars(layout, (minutes) => (minutes > heavyAbove ? '#d95f27' : '#f6b26b'));
  return (
    <BarChart {...layout.frame} levelsFrom={PLOT.left} bars={bars}>
      {layout.subTicks}
    </BarChart>
  );
}
