/*
 * These tests cover the stored daily summary: how a read brings a record into form and rolls it
 * over at midnight, how merges made at once add up, and what happens when the store refuses a
 * write. The clock starts one minute before midnight, so a small step forward reaches the next
 * day.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { keyInTest } from '../../../phone/testing.ts';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';
import {
  type DailyWellnessSummary,
  getDailyWellnessSummaryCache,
  mergeDailyWellnessSummaryCache,
  summarySlot,
} from './dailySummary.ts';

beforeEach(() => {
  // The zone is set before the date is built, because `new Date(2026, 2, 28, 23, 59)` is read in
  // local time.
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 23, 59), toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

describe('the daily summary', () => {
  // Reads the record as it lies in the store, to show that a read also writes the new day back.
  const stored = () => readOptionalJSON<DailyWellnessSummary>(summarySlot('7').key);

  test('starts the new day at zero and keeps the targets', async () => {
    // The id with spaces must reach the same record as "7".
    await mergeDailyWellnessSummaryCache(' 7 ', { steps: 8000, stepTarget: 6000 });
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ userId: '7', steps: 8000, waterTarget: 15 });
    vi.setSystemTime(new Date(2026, 2, 29, 0, 0, 1));
    const today = { dayKey: '2026-03-29', steps: 0, stepTarget: 6000 };
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject(today);
    expect(await stored()).toMatchObject(today);
  });

  test.each([
    { record: { steps: 5 }, read: { steps: 5, dayKey: '2026-03-28' }, why: 'no day counts as today' },
    { record: { stepTarget: 0, calorieTarget: -3 }, read: { stepTarget: 10_000, calorieTarget: 1 }, why: 'targets' },
    { record: { water: -2, sleep: 'x' }, read: { water: 0, sleep: 0 }, why: 'figures are numbers from 0 up' },
  ])('is brought into form: $why', async ({ record, read }) => {
    // Written straight to the store, past the merge, so that the read alone has to correct it.
    await writeJSON(keyInTest(summarySlot('7').key), record);
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject(read);
  });

  test('adds up additions made at once, and is not written again by reads', async () => {
    // The function gets the summary as it stands at its turn, so two additions make 2; a fixed
    // value worked out beforehand could lose one.
    const addGlass = () => mergeDailyWellnessSummaryCache('7', ({ water }) => ({ water: water + 1 }));
    await Promise.all([addGlass(), mergeDailyWellnessSummaryCache('7', { calories: 350 }), addGlass()]);
    // The spy starts after the merges, so it sees only the read, which finds the record already in
    // form.
    const write = vi.spyOn(phone.store, 'setMany');
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ water: 2, calories: 350 });
    expect(write).not.toHaveBeenCalled();
  });

  test('gives the figures of a phone that is full', async () => {
    // A read falls back on the summary it has computed, but a merge must reject, or the caller
    // would take the change as saved.
    vi.spyOn(phone.store, 'setMany').mockRejectedValue(new Error('full'));
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ steps: 0, stepTarget: 10_000 });
    await expect(mergeDailyWellnessSummaryCache('7', { steps: 1 })).rejects.toThrow('full');
  });
});
