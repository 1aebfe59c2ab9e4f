/*
 * These tests run `upsertDailyArchive` against a fresh in-memory store and read the list back.
 * They pin down the order of the rows, the merging within a day and the separate limits for a user
 * and for "global".
 */
import { beforeEach, expect, test } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { addDays, type DayKey } from '../../../shared/days.ts';
import { writeJSON } from '../../store/json.ts';
import { DAILY_ARCHIVES, getDailyArchives, upsertDailyArchive } from './dailyArchives.ts';

beforeEach(() => {
  phone.store = memoryStore();
});

const nthDay = (n: number) => addDays('2025-01-01', n);

test('the archive keeps one row for a user and day, the one changed last first, and drops the user’s last', async () => {
  const row = (dayKey: DayKey) => ({ id: dayKey, userId: '7', dayKey, archivedAt: '', metrics: { steps: 1 } });
  // The days are stored oldest first, so position and date disagree: the limit of 400 goes by
  // position.
  await writeJSON(
    DAILY_ARCHIVES.key,
    Array.from({ length: 400 }, (_, i) => row(nthDay(i))),
  );
  await upsertDailyArchive({ userId: '7', dayKey: nthDay(399), metrics: { water: 6 } });
  await Promise.all([
    upsertDailyArchive({ userId: 'global', dayKey: nthDay(399), calorieBank: { scoreBonus: 1 } }),
    upsertDailyArchive({ userId: '7', dayKey: nthDay(399), metrics: { steps: 2 } }),
  ]);
  // User "7" still has 400 rows, as day 399 was merged and moved to the front; the "global" row
  // makes 401.
  const archives = await getDailyArchives();
  expect(archives).toHaveLength(401);
  expect(archives.slice(0, 2)).toMatchObject([
    { id: nthDay(399), metrics: { steps: 2, water: 6 } },
    { userId: 'global', metrics: {}, calorieBank: { scoreBonus: 1 } },
  ]);
  expect(archives.at(-1)?.id).toBe(nthDay(398));
  // A 401st day for "7" pushes out that user's last row, day 398, though days 0 to 397 are older.
  await upsertDailyArchive({ userId: '7', dayKey: nthDay(400), metrics: { steps: 2 } });
  expect((await getDailyArchives()).at(-1)?.id).toBe(nthDay(397));
});

test('the days of the calorie bank take no room from the user’s', async () => {
  for (let day = 100; day < 500; day += 1) {
    await upsertDailyArchive({ userId: 'global', dayKey: nthDay(day), calorieBank: { scoreBonus: 1 } });
    await upsertDailyArchive({ userId: '0', dayKey: nthDay(day), metrics: { score: 1 } });
  }
  const owners = Map.groupBy(await getDailyArchives(), ({ userId }) => userId);
  // 400 days were written for each owner, but "global" keeps 7.
  expect([owners.get('0')?.length, owners.get('global')?.length]).toEqual([400, 7]);
});
