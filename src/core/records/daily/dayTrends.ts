import { getBusinessDayKey } from '../../day/businessDay.ts';
import { getLocalHeartRates } from '../body/heartRates.ts';
import { getLocalWaterGlasses } from '../habits/waterDay.ts';
import { getLastNightSleep, getLocalSleepDayHistory } from '../sleep/sleep.ts';
import { hoursOfDay } from '../sleep/sleepDayRules.ts';
import { getCaloriesOfToday } from './dailyStats.ts';
import { getDaySteps, getTodayFigure } from './healthMetrics.ts';
import {
  type DailyMetricPoint,
  fetchRemoteDailyMetricTrend,
  getLocalDailyMetricTrend,
  mergeDayFigure,
} from './metricTrend.ts';

/** Today's latest reading in bpm, 0 without one. */
export async function getHeartRateOfToday(userId: string): Promise<number> {
  const latest = (await getLocalHeartRates(userId)).at(-1);
  return latest && getBusinessDayKey(latest.time) === getBusinessDayKey() ? latest.bpm : 0;
}

const TODAY = {
  steps: getDaySteps,
  water: getLocalWaterGlasses,
  calories: getCaloriesOfToday,
  sleep: async (userId: string) => (await getLastNightSleep(userId))?.hours ?? 0,
  heart_rate: getHeartRateOfToday,
  score: (userId: string) => getTodayFigure(userId, 'score'),
};

export type DayMetric = keyof typeof TODAY;
export type DayTrends<Metric extends DayMetric> = Record<Metric, DailyMetricPoint[]>;

/** The phone's figure of each of the last days, oldest first, 0 for none. Today's is the one that all screens show. */
export async function getLocalDayTrend(userId: string, metric: DayMetric, days: number): Promise<DailyMetricPoint[]> {
  const [stored, today, nights] = await Promise.all([
    getLocalDailyMetricTrend(userId, metric, days),
    TODAY[metric](userId),
    metric === 'sleep' ? getLocalSleepDayHistory(userId) : [], // not every night has left a reading
  ]);
  const slept = new Map(nights.map((day) => [day.dayKey, day]));
  const past = ({ dayKey, value }: DailyMetricPoint) =>
    metric === 'sleep' ? hoursOfDay(slept.get(dayKey), value) : value;
  return stored.map((point, index) => ({ ...point, value: index === days - 1 ? today : past(point) }));
}

async function byMetric<Metric extends DayMetric>(
  days: Record<Metric, number>,
  read: (metric: Metric, days: number) => Promise<DailyMetricPoint[]>,
): Promise<DayTrends<Metric>> {
  const metrics = Object.keys(days) as Metric[];
  const entries = await Promise.all(metrics.map(async (metric) => [metric, await read(metric, days[metric])]));
  return Object.fromEntries(entries);
}

/** Several trends, by their numbers of days: `{ steps: 7, sleep: 30 }`. */
export const getLocalDayTrends = <Metric extends DayMetric>(userId: string, days: Record<Metric, number>) =>
  byMetric(days, (metric, count) => getLocalDayTrend(userId, metric, count));

/** The backend's days, for `mergeDayTrends`. A list is empty when it could not be fetched. */
export const fetchDayTrends = <Metric extends DayMetric>(userId: string, days: Record<Metric, number>) =>
  byMetric(days, async (metric, count) => (await fetchRemoteDailyMetricTrend(userId, metric, count)) ?? []);

/** Adds the past days of the user's other phones. Today stays the phone's: it may have changed since the reply. */
export function mergeDayTrends<Metric extends DayMetric>(
  local: DayTrends<Metric>,
  remote?: DayTrends<Metric>,
): DayTrends<Metric> {
  if (!remote) return local;
  const merged = (Object.keys(local) as Metric[]).map((metric) => {
    const theirs = new Map(remote[metric].map(({ dayKey, value }) => [dayKey, value]));
    const points = local[metric].map((point, index, { length }) =>
      index === length - 1 ? point : { ...point, value: mergeDayFigure(metric, point.value, theirs.get(point.dayKey)) },
    );
    return [metric, points];
  });
  return Object.fromEntries(merged);
}
