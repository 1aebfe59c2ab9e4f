import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import type { SleepDayRecord } from '../../core/records/sleep/sleep.ts';
import { phone } from '../../phone/index.ts';
import { clamp, mean } from '../../shared/numbers.ts';
import { formatSleepDurationLabel } from '../sleepFormat.ts';
import { meanOfKnown } from './sleepStats.ts';

const BANDS = [
  { floor: 88, name: 'excellent', accent: '#3f8cff', soft: '#e8f1ff' },
  { floor: 75, name: 'good', accent: '#12a3ff', soft: '#e7f8ff' },
  { floor: 60, name: 'fair', accent: '#ff9e3d', soft: '#fff3e6' },
  { floor: 1, name: 'low', accent: '#ff6b6b', soft: '#ffeded' },
];

/** The quality band of a score. A night without a score gets no verdict. */
export function getSleepScoreDescriptor(score: number) {
  const band = BANDS.find(({ floor }) => Math.round(score) >= floor);
  return (
    band && {
      ...band,
      title: i18n.t(`app.sleep.band.${band.name}`),
      subtitle: i18n.t(`app.sleep.bandText.${band.name}`),
    }
  );
}

const clampPercent = (share: number) => clamp(Math.round(share * 100), 0, 100);

/** A bar is full at 8 hours, 22 % of deep sleep, 25 % of REM sleep and 5 cycles. */
export function buildSleepScoreFactors(night: SleepDayRecord) {
  const { durationMinutes, deepMinutes, remMinutes, cycleCount } = night;
  const factor = (key: string, valueLabel: string, share: number, color: string) => ({
    key,
    label: i18n.t(`app.sleep.factor.${key}`),
    valueLabel,
    percent: clampPercent(share),
    color,
  });
  return [
    factor('duration', formatSleepDurationLabel(durationMinutes), durationMinutes / 480, '#4a78ff'),
    factor(
      'physical',
      formatSleepDurationLabel(deepMinutes),
      deepMinutes / Math.max(0.22 * durationMinutes, 1),
      '#5964ff',
    ),
    factor('mental', formatSleepDurationLabel(remMinutes), remMinutes / Math.max(0.25 * durationMinutes, 1), '#16b6ff'),
    factor(
      'cycles',
      cycleCount ? i18n.t('app.sleep.times', { value: cycleCount }) : UNKNOWN,
      cycleCount / 5,
      '#7b5cff',
    ),
  ];
}

const STAGE_KEYS: Record<string, string> = {
  awake: 'sleepAnalysis.latestSleepAwake',
  light: 'sleepAnalysis.latestSleepLight',
  deep: 'sleepAnalysis.latestSleepDeep',
  rem: 'sleepAnalysis.latestSleepRem',
};

export const getSleepStageLabel = (type: string) => i18n.t(STAGE_KEYS[type] ?? 'app.sleep.otherStage');

export const hasData = (night: SleepDayRecord) => night.durationMinutes > 0 || night.sleepScore > 0;

function verdictOf(scores: number[]): string {
  if (scores.filter((score) => score >= 80).length >= 0.6 * scores.length) return 'good';
  return scores.filter((score) => score < 60).length > 2 ? 'decline' : 'wave';
}

/**
 * The comment on a week. Nights without a score count for duration and snoring only, and for snoring only those to which
 * a phone has listened.
 */
export function yorumOlustur(trend: SleepDayRecord[]): string {
  const days = trend.filter((night) => hasData(night) || night.totalSnoreMinutes > 0);
  if (days.length === 0) return i18n.t('sleepAnalysis.status.noRecords');
  const say = (name: string, values = {}) => i18n.t(`sleepAnalysis.comment.${name}`, values);
  const scores = days.map((night) => night.sleepScore).filter(Boolean);
  const heard = days.filter((night) => night.peakDb > 0 || night.totalSnoreMinutes > 0);
  const snore = mean(heard.map((night) => night.totalSnoreMinutes));
  const loudDays = heard.filter((night) => night.peakDb >= 55).length;
  const isHigh = (snore ?? 0) >= 20 || loudDays >= Math.max(2, Math.ceil(heard.length / 3));
  const isScored = scores.length > 0;
  return [
    isScored && say('intro', { period: i18n.t('sleepAnalysis.period.week'), score: formatNumber(mean(scores), 1) }),
    say('duration', { minutes: formatSleepDurationLabel(meanOfKnown(days.map((night) => night.durationMinutes))) }),
    isScored && say(verdictOf(scores)),
    snore !== null &&
      say(snore === 0 ? 'noSnore' : isHigh ? 'snoreHigh' : 'snoreManageable', { minutes: formatNumber(snore, 1) }),
    phone.VelmoraHealthConnect !== undefined && say('outro'),
  ]
    .filter(Boolean)
    .join(' ');
}
