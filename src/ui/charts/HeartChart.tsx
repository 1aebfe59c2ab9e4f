import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import css from './HeartChart.module.css';
import { LineChart } from './LineChart.tsx';

const AXES = { left: 34, right: 288, top: 12, bottom: 108 };
/** In bpm, so that a steady pulse is drawn as a steady line. */
const SMALLEST_SPAN = 8;

interface HeartChartProps {
  /** Oldest first and at least one. `text` stands under the point, such as its time. */
  readings: { bpm: number; text: string }[];
  label: string;
}

/** Heart rates as a line, with their lowest, highest and number under it. */
export function HeartChart({ readings, label }: HeartChartProps) {
  const { t } = useTranslation();
  const rates = readings.map(({ bpm }) => bpm);
  const [min, max] = [Math.min(...rates), Math.max(...rates)];
  const span = Math.max(max - min, SMALLEST_SPAN);
  const top = Math.round((min + max + span) / 2);
  const yOf = (bpm: number) => AXES.top + ((top - bpm) / span) * (AXES.bottom - AXES.top);
  const last = readings.length - 1;
  const xOf = (index: number) => AXES.left + (AXES.right - AXES.left) * (last > 0 ? index / last : 0.5);
  const thirds = [0, 1, 2, 3];
  const levels = thirds.map((k) => Math.round(top - (span * k) / 3));
  const marked = new Set(thirds.map((k) => Math.floor((k * last) / 3)));
  return (
    <div>
      <LineChart
        width={300}
        height={136}
        axes={AXES}
        points={rates.map((bpm, i) => ({ x: xOf(i), y: yOf(bpm) }))}
        levels={levels.map((bpm) => ({ y: yOf(bpm), text: formatNumber(bpm) }))}
        ticks={[...marked].map((i) => ({ x: xOf(i), text: readings[i]?.text ?? '' }))}
        dotRadius={4}
        lastDotOnly
        color="var(--heart)"
        label={`${label}: ${readings.map(({ text, bpm }) => `${text} ${formatNumber(bpm)}`).join(', ')}`}
      />
      {last > 0 && (
        <p className={css.legend}>
          <span>{t('heartWatch.chartMin', { value: formatNumber(min) })}</span>
          <span>{t('heartWatch.chartMax', { value: formatNumber(max) })}</span>
          <span>{t('heartWatch.chartMeasurements', { count: readings.length })}</span>
        </p>
      )}
    </div>
  );
}
