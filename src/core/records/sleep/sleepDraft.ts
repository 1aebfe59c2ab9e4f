import { phone } from '../../../phone/index.ts';
import { declareKey } from '../../store/declarations.ts';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';
import { type Entry, fieldsOf } from '../../sync/remote.ts';
import { type SleepSessionSummary, toNightFigures } from './sleepSessions.ts';

/** The checkpoint of a running night: what is saved if the page is closed before the recording is stopped. */
export interface SleepSessionDraft extends SleepSessionSummary {
  userId: string;
  updatedAt: number;
}

const DRAFT = declareKey({ key: 'VE_SLEEP_SESSION_DRAFT', atAccountChange: 'removeForeign' });

export const saveSessionDraft = (userId: string, summary: SleepSessionSummary) =>
  writeJSON<SleepSessionDraft>(DRAFT, { ...summary, userId, updatedAt: Date.now() });

/** Null when there is none, or none with any recorded time. */
export async function getSessionDraft(): Promise<SleepSessionDraft | null> {
  const entry = (await readOptionalJSON<Entry>(DRAFT)) ?? {};
  const { text, count } = fieldsOf(entry);
  const draft = {
    ...toNightFigures(entry),
    userId: text('userId'),
    startedAt: count('startedAt'),
    endedAt: count('endedAt') || null,
    updatedAt: count('updatedAt'),
  };
  return draft.userId && draft.startedAt && draft.updatedAt && draft.totalDurationMinutes ? draft : null;
}

export const clearSessionDraft = () => phone.store.remove(DRAFT);
