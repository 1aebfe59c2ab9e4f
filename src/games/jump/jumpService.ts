import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { saveHealthMetricSnapshot } from '../../core/records/daily/healthMetrics.ts';
import { dayOfRound, getJumpSessions, saveJumpSession } from '../../core/records/games/gameSessions.ts';
import { isOwn } from '../../core/sync/rowList.ts';
import { logErrors } from '../../shared/async.ts';
import { sum } from '../../shared/numbers.ts';
import { jumpCalories } from './jumpRules.ts';

/** A reading replaces the day's earlier one of its source, so it carries the day's sum. */
async function saveDayReadings(userId: string): Promise<void> {
  const today = (await getJumpSessions()).filter(
    (one) => isOwn(userId)(one) && dayOfRound(one) === getBusinessDayKey(),
  );
  const jumps = today.map((session) => session.jumps);
  const reading = { userId, source: 'jump_game' };
  await Promise.all([
    saveHealthMetricSnapshot({ ...reading, metric: 'steps', value: sum(jumps), unit: 'jump' }),
    saveHealthMetricSnapshot({ ...reading, metric: 'calories', value: sum(jumps.map(jumpCalories)), unit: 'kcal' }),
  ]);
}

/** Rejects only when the session and its points were not stored. */
export async function saveScore(userId: string, jumps: number) {
  const saved = await saveJumpSession(userId, jumps);
  await logErrors('[Jump] readings not saved:', saveDayReadings(userId));
  return saved;
}
