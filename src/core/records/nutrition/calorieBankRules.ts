import type { DayKey } from '../../../shared/days.ts';
import { toAmount } from '../../../shared/numbers.ts';
import { type Dated, getBusinessDayKey, getRecordDay, type TimeLike } from '../../day/businessDay.ts';
import { type DailyArchive, withArchive } from '../daily/dailyArchives.ts';

/** A day on which less was eaten than the target allows. */
export interface CalorieBankDay {
  dayKey: DayKey;
  /** Short weekday, day and month, in Turkish. */
  label: string;
  /** kcal, above 0. */
  savedCalories: number;
  target: number;
  consumed: number;
  closedAt: string;
}

/** Today's target and intake, and what the last days saved. All in kcal. */
export interface CalorieBank extends Dated {
  dailyTarget: number;
  consumedToday: number;
  todaySavedCalories: number;
  /** What the days of the history saved together. */
  savedCalories: number;
  /** All of it on Saturday and Sunday, else 0. */
  weekendRewardCalories: number;
  scoreBonus: number;
  lastUpdatedAt: string;
  /** The day latest in time first. */
  history: CalorieBankDay[];
}

const SCORE_BONUS_FACTOR = 0.5;
const MOST_DAYS = 7;
/** kcal a day, for whoever has no goal. */
export const STANDARD_TARGET = 2000;

const isTime = (value: unknown): value is string => typeof value === 'string' && !Number.isNaN(Date.parse(value));

const isWeekendDay = (date: Date) => date.getDay() % 6 === 0;

const formatCalorieHistoryLabel = (date: Date) =>
  date.toLocaleDateString('tr-TR', { weekday: 'short', day: '2-digit', month: '2-digit' });

function normalizeCalorieHistoryEntry(raw: Partial<CalorieBankDay>, at: Date): CalorieBankDay[] {
  const { dayKey } = raw;
  if (!dayKey) return [];
  return [
    {
      dayKey,
      label: raw.label?.trim() ? raw.label : dayKey,
      savedCalories: toAmount(raw.savedCalories),
      target: toAmount(raw.target),
      consumed: toAmount(raw.consumed),
      closedAt: raw.closedAt || at.toISOString(),
    },
  ];
}

const trimCalorieHistory = (days: CalorieBankDay[]) =>
  days
    .filter((day) => day.savedCalories > 0)
    .sort((a, b) => (a.dayKey < b.dayKey ? 1 : -1)) // one a day
    .slice(0, MOST_DAYS);

const upsertCalorieHistory = (days: CalorieBankDay[], day: CalorieBankDay) =>
  trimCalorieHistory([day, ...days.filter((other) => other.dayKey !== day.dayKey)]);

const toDay = (date: Date, savedCalories: number, target: number, consumed: number): CalorieBankDay => ({
  dayKey: getBusinessDayKey(date),
  label: formatCalorieHistoryLabel(date),
  savedCalories,
  target,
  consumed,
  closedAt: date.toISOString(),
});

/** The bank, normalised, as it counts at the given time. */
export function normalizeCalorieBank(raw: Partial<CalorieBank>, at = new Date()): CalorieBank {
  const lastUpdatedAt = isTime(raw.lastUpdatedAt) ? raw.lastUpdatedAt : at.toISOString();
  const dailyTarget = toAmount(raw.dailyTarget);
  const consumedToday = toAmount(raw.consumedToday);
  const todaySavedCalories = toAmount(raw.todaySavedCalories);
  const stored = Array.isArray(raw.history) ? raw.history : [];
  let history = trimCalorieHistory(stored.flatMap((day) => normalizeCalorieHistoryEntry(day, at)));
  if (history.length === 0) {
    const saved = todaySavedCalories || toAmount(raw.savedCalories);
    history = trimCalorieHistory([toDay(new Date(lastUpdatedAt), saved, dailyTarget, consumedToday)]);
  }
  const savedCalories = history.reduce((sum, day) => sum + day.savedCalories, 0);
  return {
    dailyTarget,
    consumedToday,
    todaySavedCalories,
    savedCalories,
    weekendRewardCalories: isWeekendDay(at) ? savedCalories : 0,
    scoreBonus: Math.round(savedCalories * SCORE_BONUS_FACTOR),
    lastUpdatedAt,
    dayKey: getRecordDay(raw, lastUpdatedAt),
    history,
  };
}

/** A bank whose history is today alone. */
export const buildCalorieBank = (dailyTarget: number, consumedToday: number, at = new Date()): CalorieBank =>
  normalizeCalorieBank(
    {
      dailyTarget,
      consumedToday,
      todaySavedCalories: dailyTarget - consumedToday,
      lastUpdatedAt: at.toISOString(),
    },
    at,
  );

/** The bank for a new intake or target, and by how many points the score bonus has grown. Stores nothing. */
export function syncCalorieBank(
  bank: CalorieBank | null,
  target: number,
  consumed: number,
  at: TimeLike = new Date(),
): { bank: CalorieBank; scoreDelta: number } {
  const date = new Date(at);
  if (!bank) {
    const first = buildCalorieBank(target, consumed, date);
    return { bank: first, scoreDelta: first.scoreBonus };
  }
  const known = normalizeCalorieBank(bank, date);
  const today = toDay(date, toAmount(target - consumed), toAmount(target), toAmount(consumed));
  const next = normalizeCalorieBank(
    {
      dailyTarget: target,
      consumedToday: consumed,
      todaySavedCalories: today.savedCalories,
      lastUpdatedAt: date.toISOString(),
      history: upsertCalorieHistory(known.history, today),
    },
    date,
  );
  return { bank: next, scoreDelta: Math.max(0, next.scoreBonus - known.scoreBonus) };
}

/** The bank with another target for today. What was eaten, and when it was saved up, stays. */
export const withTarget = (bank: CalorieBank, dailyTarget: number, at = new Date()): CalorieBank =>
  normalizeCalorieBank(
    {
      ...bank,
      dailyTarget,
      todaySavedCalories: dailyTarget - bank.consumedToday,
      lastUpdatedAt: at.toISOString(),
      dayKey: getBusinessDayKey(at),
    },
    at,
  );

/** The stored bank as it stands today, and the archive, which takes over a bank of another day. */
export function archiveStaleCalorieBank(
  stored: Partial<CalorieBank> | null,
  archives: DailyArchive[],
  at = new Date(),
): [CalorieBank, DailyArchive[]] {
  if (!stored) return [buildCalorieBank(STANDARD_TARGET, 0, at), archives];
  const bank = normalizeCalorieBank(stored, at);
  const today = getBusinessDayKey(at);
  const dayKey = getRecordDay(bank, bank.lastUpdatedAt);
  if (dayKey === today) return [bank, archives];
  const closed = { userId: 'global', dayKey, calorieBank: stored };
  const next = {
    ...bank,
    consumedToday: 0,
    todaySavedCalories: 0,
    lastUpdatedAt: at.toISOString(),
    dayKey: today,
  };
  return [next, withArchive(archives, closed)];
}
