import { beforeEach, describe, expect, test, vi } from 'vitest';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import {
  getAllLocalWalksForUser,
  getWalkHistoryEntries,
  getWalkHistoryForUser,
  repairWalkHistoryDurationsForUser,
  saveWalkHistoryEntry,
  WALK_HISTORY,
  type WalkHistoryEntry,
} from './walkHistory.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const aWalk = (walk: Partial<WalkHistoryEntry> = {}): WalkHistoryEntry => ({
  id: 'w1',
  userId: '1007',
  tarih: '2026-03-28T10:00:00.000Z',
  adim: 2600,
  mesafe: 2,
  sure: 25,
  ...walk,
});
const dayOfMarch = (day: number) => new Date(Date.UTC(2026, 2, day, 10)).toISOString();
const store = (...walks: Partial<WalkHistoryEntry>[]) => writeJSON(WALK_HISTORY.key, walks.map(aWalk));
const stored = () => readOptionalJSON<WalkHistoryEntry[]>(WALK_HISTORY.key);
const idsOf = (rows: { id: unknown }[] | null) => rows?.map(({ id }) => id);
const savedWalks = (sent: ReturnType<typeof startBackend>) =>
  sent.filter(({ path }) => path.includes('action=save')).map(({ body }) => body);

beforeEach(startOffline);

test('above 400 walks the oldest ones go, wherever they stand, and the new one stays', async () => {
  const walks = Array.from({ length: 400 }, (_, i) => ({ id: `w${i}`, tarih: dayOfMarch(i) }));
  await store(...walks);
  await saveWalkHistoryEntry(aWalk({ id: 'new', tarih: dayOfMarch(-5) }));
  const ids = idsOf(await stored());
  expect(ids).toHaveLength(400);
  expect(ids).toContain('new');
  expect(ids).not.toContain('w0');
  expect(idsOf(await getWalkHistoryEntries())?.slice(0, 2)).toEqual(['w399', 'w398']);
});

test('the totals also count the walks that have left the full list, each once', async () => {
  await store(...Array.from({ length: 395 }, (_, i) => ({ id: `w${i}`, tarih: dayOfMarch(i), heartSamples: [] })));
  for (let i = 395; i < 420; i += 1) await saveWalkHistoryEntry(aWalk({ id: `w${i}`, tarih: dayOfMarch(i) }));
  expect(await getWalkHistoryEntries()).toHaveLength(400);
  expect(new Set(idsOf(await getAllLocalWalksForUser('1007')))).toHaveLength(420);
  expect(await getAllLocalWalksForUser('1007')).toHaveLength(420);
});

describe('the walks of a user', () => {
  test('are the phone’s and the backend’s together; what the backend lacks is sent to it', async () => {
    await store(
      { id: 'both', adim: 1, syncStatus: 'synced' },
      { id: 'lost', tarih: dayOfMarch(2) },
      { id: 'x', userId: '0' },
    );
    const sent = startBackend({
      'action=list': {
        entries: [
          { id: 'both', adim: 5000, tarih: dayOfMarch(1) },
          {
            id: 9,
            user_id: 1007,
            steps: 2400,
            distance: 1.8,
            duration: 20,
            recordedAt: dayOfMarch(3),
            heart_samples: [{}],
          },
        ],
      },
    });
    const walks = await getWalkHistoryForUser(' 1007 ');
    expect(walks).toMatchObject([
      { id: '9', userId: '1007', adim: 2400, mesafe: 1.8, sure: 20, heartSamples: [], syncStatus: 'synced' },
      { id: 'lost' },
      { id: 'both', adim: 5000 },
    ]);
    expect(walks[0]?.hedefKalori).toBeUndefined();
    expect(idsOf(await stored())).toEqual(['9', 'lost', 'both', 'x']);
    await syncPendingIfConfigured();
    expect(savedWalks(sent)).toMatchObject([{ id: 'lost', userId: '1007' }]);
    expect((await stored())?.[1]).toMatchObject({ id: 'lost', syncStatus: 'synced' });
  });

  test('keep a change that still waits, against the backend’s older copy', async () => {
    await saveWalkHistoryEntry(aWalk({ sure: 40 }));
    startBackend({ 'action=list': { entries: [aWalk({ sure: 1 })] }, 'action=save': 500 });
    expect(await getWalkHistoryForUser('1007')).toMatchObject([{ sure: 40, syncStatus: 'pending' }]);
  });
});

test.each([
  { walk: { sure: 1, adim: 3000, mesafe: 2.1 }, sure: 29, why: 'the steps take longer than the way' },
  { walk: { sure: 2, adim: 0, mesafe: 4 }, sure: 50, why: 'no steps counted' },
  { walk: { sure: 2, adim: 300, mesafe: 0.2 }, sure: 2, why: 'a short walk may be short' },
  { walk: { sure: 3, adim: 3000 }, sure: 3, why: 'three minutes are the walker’s own' },
  { walk: { sure: 1, adim: 3000, userId: '0' }, sure: 1, why: 'another user’s' },
])('a walk of impossible speed gets a likely duration: $why', async ({ walk, sure }) => {
  await store({ ...walk, syncStatus: 'synced' });
  const isRepaired = sure !== walk.sure;
  expect(await repairWalkHistoryDurationsForUser('1007')).toMatchObject([
    { sure, syncStatus: isRepaired ? 'pending' : 'synced' },
  ]);
  expect((await getSyncQueue()).map(({ payload }) => payload.sure)).toEqual(isRepaired ? [sure] : []);
});
