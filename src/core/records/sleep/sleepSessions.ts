import { asDayKey } from '../../../shared/days.ts';
import { isAccountId } from '../../../shared/demoUser.ts';
import { MIN_NIGHT_MINUTES } from '../../../shared/sleepNight.ts';
import { request } from '../../clients/request.ts';
import { longList } from '../../store/json.ts';
import { canUseRemoteData, type Entry, endpoint, fetchForUser, fieldsOf } from '../../sync/remote.ts';
import { type DatedRow, declareRowList, isOwn, mergeRemoteRows, readRows, sendingAs } from '../../sync/rowList.ts';
import { type SnoreSegment, withLabels } from './snoreSegment.ts';

export interface SleepSessionSummary {
  startedAt: number;
  /** Null while the night is being recorded. */
  endedAt: number | null;
  avgDb: number;
  peakDb: number;
  thresholdDb: number;
  snoreCount: number;
  totalSnoreMinutes: number;
  /** The time that was heard: gaps in the recording are left out. */
  totalDurationMinutes: number;
  segments: SnoreSegment[];
}

/** A night recorded with the microphone. */
export interface SleepSession extends SleepSessionSummary, DatedRow {
  endedAt: number;
  /**
   * 1 to 100. 0 means no score, because the recording is short or most of the night was not heard: show "-" and never
   * average it.
   */
  sleepScore: number;
}

const iso = (time: number) => new Date(time).toISOString();

export const SLEEP_SESSIONS = declareRowList<SleepSession>({
  ...longList<SleepSession>('VE_SLEEP_SESSIONS'),
  cap: 180,
  time: (night) => iso(night.startedAt || 0),
  dated: (night) => night.endedAt,
  sending: sendingAs('sleep_session', (night) => ({
    operation: 'create',
    dedupeKey: `sleep_session:${night.id}`,
    endpoint: endpoint('sleep_session', 'save'),
    payload: {
      ...night,
      startedAt: iso(night.startedAt),
      endedAt: iso(night.endedAt),
      createdAt: iso(night.startedAt),
      updatedAt: iso(Date.now()),
    },
  })),
});

function toSegment(entry: Entry): SnoreSegment {
  const { count } = fieldsOf(entry);
  const start = count('start');
  const end = count('end', 'start');
  const durationSec = count('durationSec') || Math.max(1, Math.round((end - start) / 1000));
  return withLabels({ start, end, durationSec, peakDb: count('peakDb'), avgDb: count('avgDb') });
}

/** The measured figures of a backend row or a draft. Missing ones are 0. */
export function toNightFigures(entry: Entry): Omit<SleepSessionSummary, 'startedAt' | 'endedAt'> {
  const { count } = fieldsOf(entry);
  return {
    avgDb: count('avgDb'),
    peakDb: count('peakDb'),
    thresholdDb: count('thresholdDb'),
    snoreCount: count('snoreCount'),
    totalSnoreMinutes: count('totalSnoreMinutes'),
    totalDurationMinutes: count('totalDurationMinutes'),
    segments: Array.isArray(entry.segments) ? entry.segments.filter(Boolean).map(toSegment) : [],
  };
}

function toRemoteSession(entry: Entry): SleepSession {
  const { text, count } = fieldsOf(entry);
  return {
    ...toNightFigures(entry),
    id: text('id'),
    userId: text('userId'),
    startedAt: Date.parse(text('startedAt')),
    endedAt: Date.parse(text('endedAt')),
    sleepScore: count('sleepScore'),
    dayKey: asDayKey(text('dayKey')),
    syncStatus: 'synced',
  };
}

const isValid = (night: SleepSession) => Boolean(night.id) && night.startedAt > 0 && night.endedAt > 0;

/** Short recordings once had a score. */
const withoutTryOutScore = (night: SleepSession): SleepSession =>
  night.sleepScore > 0 && night.totalDurationMinutes < MIN_NIGHT_MINUTES ? { ...night, sleepScore: 0 } : night;

/** The user's recordings on this phone, oldest first, those too short for a night among them. */
export async function getLocalSleepSessions(userId: string): Promise<SleepSession[]> {
  const own = (await readRows(SLEEP_SESSIONS)).filter(isOwn(userId));
  return own
    .filter(isValid)
    .map(withoutTryOutScore)
    .sort((a, b) => a.startedAt - b.startedAt);
}

/** Merges the backend's nights into the phone's. */
export async function refreshSleepSessions(userId: string): Promise<void> {
  const path = endpoint('sleep_session', 'list', { user_id: userId });
  const reply = await fetchForUser<{ entries?: Entry[] }>(userId, path, '[Sleep] nights not fetched:');
  if (!Array.isArray(reply?.entries)) return;
  await mergeRemoteRows(SLEEP_SESSIONS, userId, reply.entries.map(toRemoteSession).filter(isValid));
}

/** Sends a night without the queue, for a phone that can store neither. Returns whether the backend has it. */
export async function syncSleepSessionToRemote(night: SleepSession): Promise<boolean> {
  if (!isAccountId(night.userId) || !(await canUseRemoteData())) return false;
  const { endpoint: path, payload } = SLEEP_SESSIONS.sending(night);
  const reply = await request<{ success?: unknown }>(path, { method: 'POST', body: payload }).catch(() => null);
  return reply?.ok === true && reply.data?.success === true; // the page of a public network is no answer
}
