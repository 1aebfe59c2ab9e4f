import { expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { keyInTest } from '../../phone/testing.ts';
import { clearRecordsOf } from './clearRecords.ts';
import { CLEANUP_MARKER, VALUES_OWNER } from './purge.ts';
import { clearAllStorage } from './session.ts';

const owned = (id: string, userId: string) => ({ id, userId });

test('clearing a deleted account leaves what others have recorded, also what waits for them to return', async () => {
  phone.store = memoryStore();
  const removed = vi.fn(async () => {});
  phone.files = { ...phone.files, remove: removed };
  const cancelled = vi.fn(async (_id: string) => {}).mockRejectedValueOnce(new Error('The phone is full.'));
  phone.MedicationVoiceAlarm = { cancel: cancelled };
  const stored: Record<string, unknown> = {
    VE_CONSUMPTION_LOG: [owned('a', '7'), owned('b', '0')],
    'VE_SET_ASIDE:VE_CONSUMPTION_LOG': { 7: [owned('c', '7')], 9: [owned('d', '9')] },
    VE_SYNC_QUEUE: [
      { id: 1, payload: { userId: '7' } },
      { id: 2, payload: { userId: '9' } },
      { id: 3, payload: {} },
    ],
    VE_FRIEND_CHALLENGES: [{ id: 'e', creatorUserId: '9', participants: [{ userId: '7' }] }],
    VE_BELGE_ILAC_MODULU_V1: [
      { ...owned('f', '7'), uri: 'file:///scan', ilaclar: [{ bildirimIdleri: ['11', '12'] }, {}] },
      { ...owned('i', '7'), ilaclar: [{ bildirimIdleri: ['13'] }] },
      { ...owned('g', '9'), ilaclar: [{ bildirimIdleri: ['14'] }] },
    ],
    VE_FOODS: [{ id: 'food-1', source: 'admin' }, owned('h', '7')],
    '@dusme_son_kayit': { userId: '9' },
    'VE_CALORIE_GOAL:7': { value: 1800 },
    'VE_CALORIE_GOAL:9': { value: 2000 },
    score_7: {},
    score_9: {},
    [CLEANUP_MARKER]: { userId: '7', email: 'a@b.org' },
  };
  await phone.store.setMany(Object.entries(stored).map(([key, value]) => [keyInTest(key), JSON.stringify(value)]));
  await phone.store.setMany([
    [VALUES_OWNER, '7'],
    ['userCountry', 'Germany'],
    ['appLang', 'tr'],
  ]);
  await clearAllStorage(); // signed out
  await clearRecordsOf('7');

  const left = async (key: string) => JSON.parse((await phone.store.get(keyInTest(key))) ?? 'null');
  expect(await left('VE_CONSUMPTION_LOG')).toEqual([owned('b', '0')]);
  expect(await left('VE_SET_ASIDE:VE_CONSUMPTION_LOG')).toEqual({ 9: [owned('d', '9')] });
  expect(await left('VE_SYNC_QUEUE')).toMatchObject([{ id: 2 }]);
  expect(await left('VE_FRIEND_CHALLENGES')).toEqual([]);
  expect(await left('VE_BELGE_ILAC_MODULU_V1')).toMatchObject([owned('g', '9')]);
  expect(cancelled.mock.calls).toEqual([['11'], ['12'], ['13']]);
  expect(removed.mock.calls).toEqual([['file:///scan']]);
  expect(await left('VE_FOODS')).toMatchObject([{ id: 'food-1' }]);
  const keys = await phone.store.keys();
  expect(keys).toEqual(expect.arrayContaining(['VE_CALORIE_GOAL:9', 'score_9', '@dusme_son_kayit', 'appLang']));
  expect(keys.filter((key) => /[:_]7$|userCountry/.test(key) || key === CLEANUP_MARKER)).toEqual([]);
  expect(JSON.stringify(await phone.store.getMany(keys.map(keyInTest)))).not.toMatch(/Germany|"7"/);
});
