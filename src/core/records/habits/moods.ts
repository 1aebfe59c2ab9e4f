import { asDayKey, type DayKey } from '../../../shared/days.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { longList } from '../../store/json.ts';
import { fetchForUser, inTime } from '../../sync/remote.ts';
import {
  declareRowList,
  isOwn,
  mergeRemoteRows,
  type OwnedRow,
  readRows,
  saveRow,
  sendingAs,
} from '../../sync/rowList.ts';

/** The mood ids of each of the user’s days, in the order in which they were picked. */
export type MoodHistory = Record<string, string[]>;

interface MoodDay extends OwnedRow {
  day: DayKey;
  moods: string[];
  /** When it was saved on this phone. Empty on the server's rows, so that they never win over a save that waits. */
  savedAt: string;
}

export const MOOD_DAYS = declareRowList<MoodDay>({
  ...longList<MoodDay>('RUH_HALI_GECMISI'),
  cap: 1100,
  dated: null, // each row is a day's
  identity: (row) => row.day,
  changedAt: (row) => row.savedAt,
  time: (row) => row.day,
  sending: sendingAs('mood', ({ id, userId, day, moods, savedAt }) => ({
    operation: 'update',
    dedupeKey: `mood:${userId}:${day}`,
    endpoint: '/endpoints/ruhhali_kaydet.php',
    payload: { id, userId, user_id: userId, mood: moods.join(','), date: day, savedAt: savedAt || undefined },
  })),
});

const toRow = (userId: string, day: DayKey, moods: string[], savedAt = ''): MoodDay => ({
  id: `mood-${userId}-${day}`,
  userId,
  day,
  moods,
  savedAt,
  syncStatus: 'synced',
});

/** Replaces today's moods and queues them. False when the phone could not store them. */
export async function ruhHaliKaydet(userId: string, moods: string | readonly string[]): Promise<boolean> {
  try {
    await saveRow(MOOD_DAYS, toRow(userId, getBusinessDayKey(), [moods].flat(), new Date().toISOString()));
    return true;
  } catch (error) {
    console.warn('Ruh hali kaydetme hatasi:', error);
    return false;
  }
}

export async function getLocalMoodHistory(userId: string): Promise<MoodHistory> {
  const own = (await readRows(MOOD_DAYS)).filter((row) => isOwn(userId)(row) && row.moods.length > 0);
  return Object.fromEntries(own.map(({ day, moods }) => [day, moods]));
}

/** Merges the server's days, of one month ("2026-05") or of all. */
export async function refreshMoodHistory(userId: string, month?: string): Promise<void> {
  const askedAt = new Date().toISOString();
  const path = `/endpoints/ruhhali_getir.php?${new URLSearchParams({ user_id: userId, ...(month && { month }) })}`;
  const reply = await fetchForUser<{ history?: Record<string, unknown> }>(userId, path, 'Ruh hali gecmisi alinamadi:');
  if (!reply?.history) return;
  // A day may come as a list or as one text with commas.
  const toIds = (value: unknown) =>
    String(value ?? '')
      .split(',')
      .filter(Boolean);
  const rows = Object.entries(reply.history).flatMap(([text, moods]) => {
    const day = asDayKey(text);
    return day ? [toRow(userId, day, toIds(moods))] : [];
  });
  await mergeRemoteRows(MOOD_DAYS, userId, rows, askedAt);
}

/** All days that the phone has, with the server's when it answers soon. @public */
export async function ruhHaliGecmisiniGetir(userId: string, month?: string): Promise<MoodHistory> {
  await inTime(refreshMoodHistory(userId, month));
  return getLocalMoodHistory(userId);
}
