import type { DayKey } from '../../../shared/days.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { declareUserKey } from '../../store/declarations.ts';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';

const weeksKey = declareUserKey('VE_FRIEND_WEEKS:');

interface Kept<Week> {
  dayKey: DayKey;
  weeks: Week[];
}

/** Keeps the friends' last 7 days as the backend gave them, for the rest of the day. */
export const saveFriendWeeks = (userId: string, weeks: { userId: string }[]) =>
  writeJSON(weeksKey(userId), {
    dayKey: getBusinessDayKey(),
    weeks: weeks.filter((week) => week.userId !== userId),
  } satisfies Kept<object>);

/** Empty on another day, whose week would be a different one. */
export async function getFriendWeeks<Week>(userId: string): Promise<Week[]> {
  const kept = await readOptionalJSON<Kept<Week>>(weeksKey(userId));
  return kept?.dayKey === getBusinessDayKey() ? kept.weeks : [];
}
