import type { DayKey } from '../../../shared/days.ts';
import { toAmount } from '../../../shared/numbers.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { declareUserKey } from '../../store/declarations.ts';
import { readOptionalJSON, type Slot, updateJSON } from '../../store/json.ts';

/** Glasses. */
export const DEFAULT_WATER_TARGET = 15;

/** A user's figures of the current day, and the targets, which outlast it. */
export interface DailyWellnessSummary {
  /** "0" is the demo user. */
  userId: string;
  /** The day of the four figures. */
  dayKey: DayKey;
  updatedAt: string;
  /** kcal taken in. */
  calories: number;
  /** Glasses. */
  water: number;
  steps: number;
  /** Hours of last night. */
  sleep: number;
  calorieTarget: number;
  waterTarget: number;
  stepTarget: number;
}

type StoredSummary = Partial<DailyWellnessSummary>;
type Patch = StoredSummary | ((current: DailyWellnessSummary) => StoredSummary);

export const getDailyWellnessSummaryStorageKey = declareUserKey('VE_DAILY_WELLNESS_SUMMARY:');

/** For a save that changes the summary in the same write as its own record (`withPatch`). */
export const summarySlot = (userId: string): Slot<DailyWellnessSummary> => ({
  key: getDailyWellnessSummaryStorageKey(userId),
  initial: {} as DailyWellnessSummary, // normalised on read
});

/** The summary as it stands on the given day: the figures of any other day no longer count. */
export function normalizeDailyWellnessSummary(
  record: StoredSummary,
  userId = '0',
  dayKey = getBusinessDayKey(),
): DailyWellnessSummary {
  const isCurrent = !record.dayKey || record.dayKey === dayKey;
  const figure = (stored: unknown) => (isCurrent ? toAmount(stored) : 0);
  const target = (stored: unknown, standard: number) => Math.max(1, Number(stored) || standard);
  return {
    userId: String(record.userId ?? userId).trim() || '0',
    dayKey,
    updatedAt: record.updatedAt || new Date().toISOString(),
    calories: figure(record.calories),
    water: figure(record.water),
    steps: figure(record.steps),
    sleep: figure(record.sleep),
    calorieTarget: target(record.calorieTarget, 2000),
    waterTarget: target(record.waterTarget, DEFAULT_WATER_TARGET),
    stepTarget: target(record.stepTarget, 10_000),
  };
}

export function withPatch(record: StoredSummary, userId: string, patch: Patch): DailyWellnessSummary {
  const current = normalizeDailyWellnessSummary(record, userId);
  const changes = typeof patch === 'function' ? patch(current) : patch;
  return normalizeDailyWellnessSummary({ ...current, ...changes, userId, updatedAt: new Date().toISOString() });
}

/** The user's summary of today. */
export async function getDailyWellnessSummaryCache(userId: string): Promise<DailyWellnessSummary> {
  const { key, initial } = summarySlot(userId);
  const stored = await readOptionalJSON<StoredSummary>(key);
  const summary = normalizeDailyWellnessSummary(stored ?? initial, userId);
  if (JSON.stringify(stored) === JSON.stringify(summary)) return summary;
  try {
    return await updateJSON(key, initial, (record) => normalizeDailyWellnessSummary(record, userId));
  } catch (error) {
    console.warn('[DailySummary] not stored:', error);
    return summary;
  }
}

/** Replaces the given fields. To add to a figure, pass a function of the current summary. */
export async function mergeDailyWellnessSummaryCache(userId: string, patch: Patch): Promise<DailyWellnessSummary> {
  const { key, initial } = summarySlot(userId);
  return updateJSON(key, initial, (record) => withPatch(record, userId, patch));
}
