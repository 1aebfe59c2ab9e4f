import type { DayKey } from '../../../shared/days.ts';
import { type Dated, getBusinessDayKey, getRecordDay } from '../../day/businessDay.ts';
import { formatDate } from '../../i18n/format.ts';
import { declareKey, declareUserKey } from '../../store/declarations.ts';
import { createId, readOptionalJSON, updateJSON } from '../../store/json.ts';
import { everybodysRows } from '../../store/owners.ts';
import { isOwn, newestFirst } from '../../sync/rowList.ts';

/** A breathing exercise that was done to the end. */
export interface BreathSession extends Dated {
  id: string;
  userId: string;
  completedAt: string;
  presetKey: string;
  cycleCount: number;
  totalSeconds: number;
}

export interface BreathReminderSettings {
  /** The user has answered whether they want to be reminded. */
  promptAnswered: boolean;
  enabled: boolean;
}

export interface BreathDay {
  dayKey: DayKey;
  /** Day and month, in the interface language. */
  label: string;
  completed: boolean;
  sessionCount: number;
}

export interface BreathMonthlyStats {
  completedDays: number;
  totalSessions: number;
  targetDays: number;
  remainingDays: number;
  /** Oldest first, today last. */
  points: BreathDay[];
}

const SESSIONS = declareKey({ key: 've-breath-sessions', atAccountChange: everybodysRows });
const MOST_SESSIONS = 180;
const DAYS = 30;
const TARGET_DAYS = 15;

const toRows = (stored: unknown) => (Array.isArray(stored) ? (stored as BreathSession[]) : []);

/** Keeps the exercise, as completed now. It stays on the phone. */
export async function saveBreathSession(
  session: Omit<BreathSession, 'id' | 'completedAt' | 'dayKey'>,
): Promise<BreathSession> {
  const now = new Date();
  const row = { ...session, id: createId('breath'), completedAt: now.toISOString(), dayKey: getBusinessDayKey(now) };
  await updateJSON<unknown>(SESSIONS, null, (stored) =>
    [row, ...toRows(stored)].filter(({ userId }) => userId).slice(0, MOST_SESSIONS),
  );
  return row;
}

export async function getBreathSessionsForUser(userId: string): Promise<BreathSession[]> {
  const own = toRows(await readOptionalJSON(SESSIONS)).filter(isOwn(userId));
  return newestFirst(own, (session) => session.completedAt);
}

/** How many of the last 30 days had an exercise, measured against the goal of 15. */
export async function getBreathMonthlyStats(userId: string): Promise<BreathMonthlyStats> {
  const sessions = await getBreathSessionsForUser(userId);
  const byDay = Map.groupBy(sessions, (session) => getRecordDay(session, session.completedAt));
  const points = Array.from({ length: DAYS }, (_, i): BreathDay => {
    const day = new Date();
    // Noon exists on every day, also on those when the clocks change.
    day.setHours(12, 0, 0, 0);
    day.setDate(day.getDate() - (DAYS - 1 - i));
    const dayKey = getBusinessDayKey(day);
    const sessionCount = byDay.get(dayKey)?.length ?? 0;
    const label = formatDate(day, { day: '2-digit', month: 'short' });
    return { dayKey, label, completed: sessionCount > 0, sessionCount };
  });
  const completedDays = points.filter((day) => day.completed).length;
  return {
    completedDays,
    totalSessions: points.reduce((sum, day) => sum + day.sessionCount, 0),
    targetDays: TARGET_DAYS,
    remainingDays: Math.max(0, TARGET_DAYS - completedDays),
    points,
  };
}

const reminderKey = declareUserKey('ve-breath-reminder-settings:');

const toReminderSettings = (stored: Partial<BreathReminderSettings> | null): BreathReminderSettings => ({
  promptAnswered: Boolean(stored?.promptAnswered),
  enabled: Boolean(stored?.enabled),
});

export const getBreathReminderSettings = async (userId: string): Promise<BreathReminderSettings> =>
  toReminderSettings(await readOptionalJSON(reminderKey(userId)));

/** Changes what the patch names. */
export const updateBreathReminderSettings = (
  userId: string,
  { promptAnswered, enabled }: Partial<BreathReminderSettings>,
): Promise<BreathReminderSettings> =>
  updateJSON(reminderKey(userId), toReminderSettings(null), (stored) =>
    toReminderSettings({
      promptAnswered: promptAnswered ?? stored.promptAnswered,
      enabled: enabled ?? stored.enabled,
    }),
  );

/** Whether the user wants to be reminded and has fallen behind the goal. */
export async function shouldSendBreathMonthlyReminder(userId: string): Promise<boolean> {
  const { promptAnswered, enabled } = await getBreathReminderSettings(userId);
  return promptAnswered && enabled && (await getBreathMonthlyStats(userId)).completedDays < TARGET_DAYS;
}
