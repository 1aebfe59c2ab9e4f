import { declareKey } from '../../store/declarations.ts';
import { changeValues, longList, readSlot } from '../../store/json.ts';
import { everybodysRows } from '../../store/owners.ts';
import { type Entry, endpoint, fetchForUser } from '../../sync/remote.ts';
import { isOwn } from '../../sync/rowList.ts';
import {
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  withOperations,
} from '../../sync/syncQueue.ts';
import {
  getRecordIdentity,
  MAX_SLEEP_DAYS,
  mergeRecords,
  normalizeRecord,
  recordsEqual,
  type SleepDayRecord,
} from './sleepDayRules.ts';

/** The days of all users of the phone, newest first. */
export const SLEEP_DAYS = longList<SleepDayRecord>(
  declareKey({
    key: 'VE_SLEEP_DAY_HISTORY',
    atAccountChange: everybodysRows,
    isEntered: () => false, // the nights that somebody recorded are in `SLEEP_SESSIONS`
    sendAdopted: (day) => [toSave(day)],
  }),
);

const ENTITY = 'sleep_day_history';
const iso = (time: number | null) => (time ? new Date(time).toISOString() : null);

const toSave = (day: SleepDayRecord): NewOperation => ({
  entity: ENTITY,
  operation: 'create',
  dedupeKey: `${ENTITY}:${getRecordIdentity(day)}`,
  endpoint: endpoint(ENTITY, 'save'),
  payload: {
    ...day,
    startTime: iso(day.startTime),
    endTime: iso(day.endTime),
    createdAt: iso(day.startTime ?? day.sourceUpdatedAt),
    updatedAt: iso(Date.now()),
  },
});

/** Merges records into the store, and queues the user's days that differ from `onBackend` (default: the stored ones). */
async function mergeAndQueue(userId: string, records: SleepDayRecord[], onBackend?: SleepDayRecord[]): Promise<void> {
  const isMine = isOwn(userId);
  let changed: SleepDayRecord[] = [];
  await changeValues<[SleepDayRecord[], SyncOperation[]]>([SLEEP_DAYS, SYNC_QUEUE], (stored, queue) => {
    const merged = mergeRecords(stored, records.filter(isMine));
    const known = new Map((onBackend ?? stored).map((day) => [getRecordIdentity(day), day]));
    changed = merged.filter((day) => isMine(day) && !recordsEqual(day, known.get(getRecordIdentity(day))));
    return [merged, changed.length > 0 ? withOperations(queue, changed.map(toSave)) : queue];
  });
  if (changed.length > 0) requestFlush();
}

/** Merges the user's records into the history and sends the days that changed. */
export const upsertSleepDayHistory = (userId: string, records: SleepDayRecord[]) => mergeAndQueue(userId, records);

export const getStoredSleepDays = async (userId: string) => (await readSlot(SLEEP_DAYS)).filter(isOwn(userId));

/** Merges the backend's days into the phone's, and sends those of which the phone knows more. */
export async function refreshSleepDays(userId: string): Promise<void> {
  const path = endpoint(ENTITY, 'list', { user_id: userId, limit: MAX_SLEEP_DAYS });
  const reply = await fetchForUser<{ entries?: Entry[] }>(userId, path, '[Sleep] days not fetched:');
  if (!Array.isArray(reply?.entries)) return;
  const remote = reply.entries.map((entry) => normalizeRecord({ userId, ...entry }));
  await mergeAndQueue(userId, remote, remote);
}
