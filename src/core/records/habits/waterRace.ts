import { declareUserKey } from '../../store/declarations.ts';
import { changeValues, longList } from '../../store/json.ts';
import { type Entry, endpoint, fetchForUser, fieldsOf } from '../../sync/remote.ts';
import { declareRowList, isOwn, type OwnedRow, readRows, sendingAs } from '../../sync/rowList.ts';
import { changeAndQueue } from '../../sync/syncQueue.ts';
import { timeAfter } from '../../sync/userRecord.ts';

export interface WaterRaceScore {
  /** Of all rounds of the day. */
  totalGlasses: number;
  /** The most in one round. */
  bestMinuteGlasses: number;
  lastRoundGlasses: number;
  /** Finished rounds. */
  roundCount: number;
  updatedAt: string;
}

export interface WaterRacePlayer extends WaterRaceScore {
  userId: string;
  name: string;
}

/** A user's own figures of one UTC day. */
export interface WaterRaceDayState extends WaterRaceScore, OwnedRow {
  dayKey: string;
}

export const WATER_RACE_DAYS = declareRowList<WaterRaceDayState>({
  ...longList<WaterRaceDayState>('water_race_state'),
  cap: 60,
  dated: null, // each row is a day's, in UTC
  sending: sendingAs('water_race', ({ syncStatus: _, ...day }) => ({
    operation: 'update',
    dedupeKey: `water_race:${day.userId}:${day.dayKey}`,
    endpoint: endpoint('water_race', 'save'),
    payload: day,
  })),
});

/** The day whose reward has been settled. It stays at a change of account, or a return would earn it again. */
export const rewardedDayKey = declareUserKey('water_race_rewarded_date:');

const findDay = (rows: readonly WaterRaceDayState[], userId: string, dayKey: string): WaterRaceDayState =>
  rows.find((row) => isOwn(userId)(row) && row.dayKey === dayKey) ?? {
    id: `water_race_${userId}_${dayKey}`,
    userId,
    dayKey,
    totalGlasses: 0,
    bestMinuteGlasses: 0,
    lastRoundGlasses: 0,
    roundCount: 0,
    updatedAt: '',
  };

export const getLocalRaceDay = async (userId: string, dayKey: string) =>
  findDay(await readRows(WATER_RACE_DAYS), userId, dayKey);

type Change = (day: WaterRaceDayState) => Partial<WaterRaceDayState>;

const withDay = (userId: string, dayKey: string, change: Change) => (rows: WaterRaceDayState[]) => {
  const before = findDay(rows, userId, dayKey);
  return [{ ...before, ...change(before) }, ...rows.filter((row) => row !== before)].slice(0, WATER_RACE_DAYS.cap);
};

const changeDay = (userId: string, dayKey: string, change: Change) =>
  changeValues<[WaterRaceDayState[]]>([WATER_RACE_DAYS], (rows) => [withDay(userId, dayKey, change)(rows)]);

const asUnsent = (day: WaterRaceDayState) => ({ updatedAt: timeAfter(day.updatedAt), syncStatus: 'pending' as const });

/** Stores one more glass, the round's `roundGlasses`-th. It is sent with the end of the round. */
export const saveRaceGlass = (userId: string, dayKey: string, roundGlasses: number) =>
  changeDay(userId, dayKey, (day) => ({
    ...asUnsent(day),
    totalGlasses: day.totalGlasses + 1,
    bestMinuteGlasses: Math.max(day.bestMinuteGlasses, roundGlasses),
    lastRoundGlasses: roundGlasses,
  }));

/** Counts a finished round and queues the day's figures. */
export const saveRaceRound = (userId: string, dayKey: string, roundGlasses: number) =>
  changeAndQueue(
    WATER_RACE_DAYS,
    withDay(userId, dayKey, (day) => ({
      ...asUnsent(day),
      lastRoundGlasses: roundGlasses,
      roundCount: day.roundCount + 1,
    })),
    (rows) => [WATER_RACE_DAYS.sending(findDay(rows, userId, dayKey))],
  );

function normalizePlayer(entry: Entry): WaterRacePlayer {
  const { text, count } = fieldsOf(entry);
  return {
    userId: text('userId', 'id'),
    name: text('name', 'userName'),
    totalGlasses: count('totalGlasses'),
    bestMinuteGlasses: count('bestMinuteGlasses'),
    lastRoundGlasses: count('lastRoundGlasses'),
    roundCount: count('roundCount'),
    updatedAt: text('updatedAt', 'createdAt'),
  };
}

/** Takes over what the user has reached on another phone. No figure falls. */
const catchUpWith =
  (theirs: WaterRacePlayer) =>
  (ours: WaterRaceDayState): Partial<WaterRaceDayState> => ({
    totalGlasses: Math.max(ours.totalGlasses, theirs.totalGlasses),
    bestMinuteGlasses: Math.max(ours.bestMinuteGlasses, theirs.bestMinuteGlasses),
    roundCount: Math.max(ours.roundCount, theirs.roundCount),
    ...(theirs.updatedAt > ours.updatedAt && {
      updatedAt: theirs.updatedAt,
      lastRoundGlasses: theirs.lastRoundGlasses,
    }),
    syncStatus: ours.syncStatus ?? 'synced',
  });

/** The friends' rows of that day; the user's own is merged into the store. Null when the server gave no leaderboard. */
export async function refreshLeaderboard(userId: string, dayKey: string): Promise<WaterRacePlayer[] | null> {
  const path = endpoint('water_race', 'leaderboard', { user_id: userId, day_key: dayKey });
  const reply = await fetchForUser<{ entries?: Entry[] }>(userId, path, 'Su yarisi leaderboard alinamadi');
  if (!Array.isArray(reply?.entries)) return null;
  const players = reply.entries.map(normalizePlayer).filter((player) => player.userId !== '');
  const own = players.find(isOwn(userId));
  if (own) await changeDay(userId, dayKey, catchUpWith(own));
  return players.filter((player) => player !== own);
}
