import { beforeEach, expect, test } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { writeJSON } from '../../store/json.ts';
import { DAILY_ARCHIVES, getDailyArchives, upsertDailyArchive } from './dailyArchives.ts';

beforeEach(() => {
  phone.store = memoryStore();
});

test('the archive keeps one row for a user and day, the one changed last first, and drops the last', async () => {
  const row = (dayKey: string) => ({ id: dayKey, userId: '7', dayKey, archivedAt: '', metrics: { steps: 1 } });
  await writeJSON(
    DAILY_ARCHIVES.key,
    Array.from({ length: 400 }, (_, i) => row(`day-${i}`)),
  );
  await upsertDailyArchive({ userId: '7', dayKey: 'day-399', metrics: { water: 6 } });
  await Promise.all([
    upsertDailyArchive({ userId: 'global', dayKey: 'day-399', calorieBank: { scoreBonus: 1 } }),
    upsertDailyArchive({ userId: '7', dayKey: 'day-399', metrics: { steps: 2 } }),
  ]);
  const archives = await getDailyArchives();
  expect(archives).toHaveLength(400);
  expect(archives.slice(0, 2)).toMatchObject([
    { id: 'day-399', metrics: { steps: 2, water: 6 } },
    { userId: 'global', metrics: {}, calorieBank: { scoreBonus: 1 } },
  ]);
  expect(archives.at(-1)?.id).toBe('day-397');
});
