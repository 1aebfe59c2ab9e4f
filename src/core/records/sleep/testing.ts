/*
 * Builds a recorded night for tests from a start and a length; whatever `fields` holds replaces
 * the defaults.
 */
import type { SleepSession } from './sleepSessions.ts';

/** A night that was heard from its start to its end. */
export function aNight(start: string | number, minutes = 480, fields: Partial<SleepSession> = {}): SleepSession {
  const startedAt = new Date(start).getTime();
  // Taken out first so that the id carries the overridden owner.
  const { userId = '7' } = fields;
  return {
    id: `${userId}-${startedAt}`,
    userId,
    startedAt,
    endedAt: startedAt + minutes * 60_000,
    avgDb: 31,
    peakDb: 42,
    thresholdDb: 30,
    snoreCount: 0,
    totalSnoreMinutes: 0,
    totalDurationMinutes: minutes,
    sleepScore: 90,
    segments: [],
    ...fields,
  };
}
