import { getBusinessDayKey } from '../../day/businessDay.ts';
import { buildSummary, normalizeMoods } from './moodRules.ts';
import { getLocalMoodHistory, refreshMoodHistory } from './moods.ts';

const currentMonth = () => getBusinessDayKey().slice(0, 7);

/** Today's moods and the month's summary, from the phone alone. Watch `MOOD_DAYS`. */
export async function readMoodMonth(userId: string) {
  const history = await getLocalMoodHistory(userId);
  return { saved: normalizeMoods(history[getBusinessDayKey()]), summary: buildSummary(history, currentMonth()) };
}

export const refreshMoodMonth = (userId: string) => refreshMoodHistory(userId, currentMonth());
