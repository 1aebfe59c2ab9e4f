import type { DayKey } from '../../../shared/days.ts';
import { sum } from '../../../shared/numbers.ts';
import { type Dated, getRecordDay } from '../../day/businessDay.ts';
import { declareKey } from '../../store/declarations.ts';
import { changeValues, createId, longList, readJSON, type Slot } from '../../store/json.ts';
import { ownRows } from '../../store/owners.ts';
import { endpoint, fetchForUser, inTime, sharedByUser } from '../../sync/remote.ts';
import {
  addRemoteRows,
  type DatedRow,
  declareRowList,
  isOwn,
  keepLeaving,
  newestFirst,
  readAllRows,
  type SentRowList,
  sendingWhole,
  uniqueBy,
  withDay,
  withKnownDays,
} from '../../sync/rowList.ts';
import { earnVelmoraScore } from '../daily/scoreLedger.ts';

const wholeNumber = (value: unknown) => Math.round(Number(value) || 0);
const count = (value: unknown) => Math.max(0, wholeNumber(value));

const timeOf = ({ createdAt }: { createdAt: string }) => createdAt;

/** The day on which a round was played. */
export const dayOfRound = (round: Dated & { createdAt: string }) => getRecordDay(round, round.createdAt);

/** A round of the jump-rope game. */
export interface JumpSession extends DatedRow {
  jumps: number;
  /** One point for each jump. */
  score: number;
  createdAt: string;
}

export const JUMP_SESSIONS = declareRowList<JumpSession>({
  key: 'VE_JUMP_SESSIONS',
  initial: [],
  cap: 500,
  earlier: longList('VE_EARLIER_JUMPS'),
  time: timeOf,
  dated: timeOf,
  sending: sendingWhole('jump_session', 'create'),
});

export const getJumpSessions = () => readAllRows(JUMP_SESSIONS);

async function fetchJumpSessions(userId: string): Promise<void> {
  const path = endpoint('jump_session', 'list', { user_id: userId, limit: JUMP_SESSIONS.cap });
  const reply = await fetchForUser<{ entries?: JumpSession[] }>(userId, path, '[Jump] rounds not fetched:');
  await addRemoteRows(JUMP_SESSIONS, userId, reply?.entries ?? []);
}

export async function saveJumpSession(userId: string, jumps: number): Promise<{ score: number; totalJumps: number }> {
  const score = count(jumps);
  const session = withDay(JUMP_SESSIONS, {
    id: createId('jump'),
    userId,
    jumps: score,
    score,
    createdAt: new Date().toISOString(),
    syncStatus: 'pending',
  });
  await keepLeaving(JUMP_SESSIONS);
  await earnVelmoraScore<[JumpSession[]]>(userId, [JUMP_SESSIONS], (stored) => {
    const sessions = [session, ...stored].slice(0, JUMP_SESSIONS.cap);
    return {
      records: [sessions],
      award: { totalDelta: score, breakdown: { steps: score }, source: 'jump_session', syncToServer: true },
      sending: [JUMP_SESSIONS.sending(session)],
    };
  });
  return { score, totalJumps: sum((await getJumpSessions()).filter(isOwn(userId)).map((one) => one.jumps)) };
}

interface FoodBasketResult {
  /** Below zero when the wrong answers outweigh the right ones. */
  score: number;
  correctCount: number;
  wrongCount: number;
}

/** A round of the food-basket game. */
export interface FoodBasketSession extends DatedRow, FoodBasketResult {
  reward: number;
  createdAt: string;
}

export const FOOD_BASKET_SESSIONS: SentRowList<FoodBasketSession> = declareRowList<FoodBasketSession>({
  key: 'VE_FOOD_BASKET_SESSIONS',
  initial: [],
  cap: 800,
  earlier: longList('VE_EARLIER_FOOD_BASKETS'),
  time: timeOf,
  dated: timeOf,
  sending: sendingWhole('food_basket_session', 'create'),
});

export const getFoodBasketSessions = () => readAllRows(FOOD_BASKET_SESSIONS);

/** A user's day in the food-basket game. */
export interface FoodBasketDailySummary {
  userId: string;
  dayKey: DayKey;
  totalScore: number;
  bestScore: number;
  correctCount: number;
  wrongCount: number;
  sessionCount: number;
  /** Points of the day that the wellness score has already. */
  velmoraApplied: number;
  lastPlayedAt: string;
}

const MOST_SUMMARIES = 800;
const SUMMARIES: Slot<FoodBasketDailySummary[]> = {
  key: declareKey({ key: 'VE_FOOD_BASKET_DAILY_SUMMARIES', atAccountChange: ownRows }),
  initial: [],
};

const isDayOf = (userId: string, dayKey: DayKey) => (day: FoodBasketDailySummary) =>
  isOwn(userId)(day) && day.dayKey === dayKey;

/** The given days in place of what the list has of them. */
function withDays(stored: FoodBasketDailySummary[], days: FoodBasketDailySummary[]): FoodBasketDailySummary[] {
  const all = uniqueBy([...days, ...stored], ({ userId, dayKey }) => `${dayKey}:${userId}`);
  return newestFirst(all, (day) => day.lastPlayedAt).slice(0, MOST_SUMMARIES);
}

type PlayedRound = FoodBasketResult & Dated & { createdAt: string };

/**
 * The day with one more round. Points are given for the highest total that the day has reached: a lost round takes
 * none back, and what is won back after it earns none again.
 */
function withRound(
  userId: string,
  day: FoodBasketDailySummary | undefined,
  round: PlayedRound,
): FoodBasketDailySummary {
  const { score, correctCount, wrongCount, createdAt } = round;
  const totalScore = (day?.totalScore ?? 0) + wholeNumber(score);
  return {
    userId,
    dayKey: dayOfRound(round),
    totalScore,
    bestScore: Math.max(day?.bestScore ?? 0, wholeNumber(score)),
    correctCount: (day?.correctCount ?? 0) + count(correctCount),
    wrongCount: (day?.wrongCount ?? 0) + count(wrongCount),
    sessionCount: (day?.sessionCount ?? 0) + 1,
    velmoraApplied: Math.max(day?.velmoraApplied ?? 0, totalScore),
    lastPlayedAt: createdAt,
  };
}

function buildFoodBasketDailySummariesFromSessions(userId: string, rounds: PlayedRound[]): FoodBasketDailySummary[] {
  const days = new Map<string, FoodBasketDailySummary>();
  for (const round of newestFirst(rounds, ({ createdAt }) => createdAt).reverse()) {
    days.set(dayOfRound(round), withRound(userId, days.get(dayOfRound(round)), round));
  }
  return [...days.values()];
}

/** The days of these rounds counted anew. Points that were given for them stay given. */
function withCountedDays(summaries: FoodBasketDailySummary[], userId: string, rounds: PlayedRound[]) {
  const unique = uniqueBy(rounds, (round) => round.createdAt);
  const days = buildFoodBasketDailySummariesFromSessions(userId, unique).map((day) => {
    const given = summaries.find(isDayOf(userId, day.dayKey))?.velmoraApplied ?? 0;
    return { ...day, velmoraApplied: Math.max(day.velmoraApplied, given) };
  });
  return withDays(summaries, days);
}

export interface FoodBasketAnswer {
  score: number;
  reward: number;
  /** Of all the user's rounds on the phone. */
  totalScore: number;
  dayTotalScore: number;
  /** Points that this round added to the wellness score. */
  velmoraDelta: number;
}

export async function saveFoodBasketSession(userId: string, result: FoodBasketResult): Promise<FoodBasketAnswer> {
  const score = wholeNumber(result.score);
  const session = withDay(FOOD_BASKET_SESSIONS, {
    id: createId('food-basket'),
    userId,
    score,
    reward: Math.max(0, score),
    correctCount: count(result.correctCount),
    wrongCount: count(result.wrongCount),
    createdAt: new Date().toISOString(),
    syncStatus: 'pending',
  });
  const answer = { score, reward: session.reward, totalScore: 0, dayTotalScore: 0, velmoraDelta: 0 };
  await keepLeaving(FOOD_BASKET_SESSIONS);
  await earnVelmoraScore<[FoodBasketSession[], FoodBasketDailySummary[]]>(
    userId,
    [FOOD_BASKET_SESSIONS, SUMMARIES],
    (stored, summaries) => {
      const sessions = [session, ...stored].slice(0, FOOD_BASKET_SESSIONS.cap);
      const before = summaries.find(isDayOf(userId, dayOfRound(session)));
      const today = withRound(userId, before, session);
      const points = today.velmoraApplied - (before?.velmoraApplied ?? 0);
      answer.dayTotalScore = today.totalScore;
      answer.velmoraDelta = points;
      return {
        records: [sessions, withDays(summaries, [today])],
        award: {
          totalDelta: points,
          breakdown: { challenge: points },
          source: 'food_basket_daily',
          syncToServer: true,
        },
        sending: [FOOD_BASKET_SESSIONS.sending(session)],
      };
    },
  );
  answer.totalScore = sum((await getFoodBasketSessions()).filter(isOwn(userId)).map((one) => one.score));
  return answer;
}

/** Adds the backend's rounds, and recomputes their days together with those that it does not have yet. */
async function fetchFoodBasketDays(userId: string): Promise<void> {
  const path = endpoint('food_basket_session', 'list', { user_id: userId, limit: 600 });
  const reply = await fetchForUser<{ sessions?: FoodBasketSession[] }>(
    userId,
    path,
    '[FoodBasket] rounds not fetched:',
  );
  const remote = reply?.sessions ?? [];
  await addRemoteRows(FOOD_BASKET_SESSIONS, userId, remote);
  await changeValues<[FoodBasketSession[], FoodBasketDailySummary[]]>(
    [FOOD_BASKET_SESSIONS, SUMMARIES],
    (sessions, summaries) => {
      const sent = withKnownDays(remote, sessions);
      const days = new Set(sent.map(dayOfRound));
      const rounds = [...sent, ...sessions.filter(isOwn(userId))].filter((round) => days.has(dayOfRound(round)));
      return [sessions, withCountedDays(summaries, userId, rounds)];
    },
  );
}

/** Fetches the rounds that the user has played on other phones. */
export const refreshGameRounds = sharedByUser(async (userId) => {
  await Promise.all([fetchJumpSessions(userId), fetchFoodBasketDays(userId)]);
});

/** The user's days in the food-basket game, oldest first, with the rounds played on other phones. */
export async function getFoodBasketDailySummaries(userId: string): Promise<FoodBasketDailySummary[]> {
  const id = userId.trim() || '0';
  await inTime(fetchFoodBasketDays(id));
  return getLocalFoodBasketDailySummaries(id);
}

/** The same as the phone has them, without asking the backend. */
export async function getLocalFoodBasketDailySummaries(userId: string): Promise<FoodBasketDailySummary[]> {
  const id = userId.trim() || '0';
  const days = (await readJSON(SUMMARIES.key, SUMMARIES.initial)).filter(isOwn(id));
  if (days.length > 0) return days.toSorted((a, b) => (a.dayKey < b.dayKey ? -1 : 1));
  return buildFoodBasketDailySummariesFromSessions(id, (await getFoodBasketSessions()).filter(isOwn(id)));
}
