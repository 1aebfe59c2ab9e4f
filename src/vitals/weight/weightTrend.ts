import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { lastOfEachDay, type Weighing } from '../../core/records/body/bodyMetrics.ts';
import { addDays } from '../../shared/days.ts';
import { mean, roundTo } from '../../shared/numbers.ts';
import { calculateBmi, isTowardsGoal, oneDecimal, targetReached, type WeightGoal } from './weightRules.ts';

const DAY_MS = 86_400_000;
/** A smaller change over a period counts as none. */
const STEADY_KG = 0.2;
/** Over less, what somebody ate and drank weighs more than what they lost. */
const FEWEST_DAYS_FOR_PACE = 7;
/** What doctors advise at most. */
const SAFE_KG_PER_WEEK = 1;

export type Tone = 'positive' | 'warning' | 'neutral';
type Goal = Omit<WeightGoal, 'current'>;

interface Span {
  firstAt: string;
  lastAt: string;
  days: number;
}

export type ProjectionSummary =
  | { kind: 'noGoal' | 'needHistory' }
  | ({ kind: 'reached' | 'noPace' } & Span)
  | ({ kind: 'onTheWay' | 'tooFast'; expectedAt: number; kgPerWeek: number } & Span);

/** The last weighing of each day. What was lost before somebody set out to gain does not count against them. */
function weighingsOfGoal(history: Weighing[], { start, target }: Goal) {
  const weighings = lastOfEachDay(history);
  const first = target > start ? weighings.findLastIndex(({ weight }) => weight === start) : 0;
  return weighings.slice(Math.max(0, first));
}

/** When the target is reached at the pace between the first and the last day with a weighing. */
export function buildProjectionSummary(history: Weighing[], goal: Goal, now: number): ProjectionSummary {
  if (!goal.target) return { kind: 'noGoal' };
  const weighings = weighingsOfGoal(history, goal);
  const [first, last] = [weighings[0], weighings.at(-1)];
  if (!first || !last) return { kind: 'needHistory' };
  const days = (Date.parse(last.dayKey) - Date.parse(first.dayKey)) / DAY_MS;
  const span = { firstAt: first.recordedAt, lastAt: last.recordedAt, days };
  if (targetReached({ ...goal, current: last.weight })) return { kind: 'reached', ...span };
  if (!(days >= FEWEST_DAYS_FOR_PACE)) return { kind: 'needHistory' };

  const kgPerDay = (last.weight - first.weight) / days;
  if (!isTowardsGoal(kgPerDay, goal)) return { kind: 'noPace', ...span };
  const expectedAt = Date.parse(last.recordedAt) + ((goal.target - last.weight) / kgPerDay) * DAY_MS;
  if (expectedAt < now) return { kind: 'needHistory' }; // whether it was reached, only a new weighing tells
  const kgPerWeek = roundTo(Math.abs(kgPerDay) * 7, 2);
  return { kind: kgPerWeek > SAFE_KG_PER_WEEK ? 'tooFast' : 'onTheWay', ...span, expectedAt, kgPerWeek };
}

/** Whether the screen warns that weight is lost too fast. Nothing praises such a loss. */
export const isLosingTooFast = (history: Weighing[], goal: Goal, now: number) =>
  goal.target < goal.start && buildProjectionSummary(history, goal, now).kind === 'tooFast';

export const PERIOD_DAYS = { weekly: 7, monthly: 30, yearly: 365 };
export type Period = keyof typeof PERIOD_DAYS;

export interface PeriodStatsSummary {
  key: Period;
  tone: Tone;
  averageWeight: number | null;
  averageBmi: number | null;
  /** The net change from the period's first weighing to its last; null for fewer than two. */
  averageChange: number | null;
  recordCount: number;
  /** Null for a change without a goal to compare it with. */
  comment: 'NoRecords' | 'NeedMoreData' | 'Balanced' | 'OnTrack' | 'OffTrack' | null;
}

function meanOf(values: number[]): number | null {
  const value = mean(values);
  return value === null ? null : oneDecimal(value);
}

function buildPeriodComment(change: number, recordCount: number, goal: Goal): PeriodStatsSummary['comment'] {
  if (recordCount < 2) return recordCount === 0 ? 'NoRecords' : 'NeedMoreData';
  if (Math.abs(change) < STEADY_KG) return 'Balanced';
  if (!goal.target) return null;
  return isTowardsGoal(change, goal) ? 'OnTrack' : 'OffTrack';
}

/** From the day so many days ago to today, so that a week has both weighings of somebody who weighs once a week. */
export function buildPeriodStatsSummary(
  key: Period,
  history: Weighing[],
  figures: Goal & { height: number },
  now: number,
): PeriodStatsSummary {
  const firstDay = addDays(getBusinessDayKey(now), -PERIOD_DAYS[key]);
  const ofPeriod = (weighings: ReturnType<typeof lastOfEachDay>) =>
    weighings.filter(({ dayKey }) => dayKey >= firstDay).map(({ weight }) => weight);
  const changeOf = (weights: number[]) => oneDecimal((weights.at(-1) ?? 0) - (weights[0] ?? 0));
  const weights = ofPeriod(lastOfEachDay(history));
  const ofGoal = ofPeriod(weighingsOfGoal(history, figures));
  const comment = buildPeriodComment(changeOf(ofGoal), ofGoal.length, figures);
  const isGood = comment === 'OnTrack' && !isLosingTooFast(history, figures, now);
  return {
    key,
    tone: isGood ? 'positive' : comment === 'OffTrack' ? 'warning' : 'neutral',
    averageWeight: meanOf(weights),
    averageBmi: figures.height > 0 ? meanOf(weights.map((weight) => calculateBmi(weight, figures.height))) : null,
    averageChange: weights.length > 1 ? changeOf(weights) : null,
    recordCount: weights.length,
    comment,
  };
}

const CHART_WEIGHINGS = 8;

/** The last weighings in a box of 300 by 140. A spread under 1 kg is drawn as if it were 1 kg. */
export function buildChartPoints(history: Weighing[]): (Weighing & { x: number; y: number })[] {
  const shown = history.slice(-CHART_WEIGHINGS);
  const weights = shown.map(({ weight }) => weight);
  const low = Math.min(...weights);
  const span = Math.max(1, Math.max(...weights) - low);
  const step = 300 / Math.max(1, shown.length - 1);
  return shown.map((point, i) => ({ ...point, x: i * step, y: 132 - ((point.weight - low) / span) * 124 }));
}
