/*
 * Checks what reconciliation sends to the backend for one account, what it leaves alone and what
 * it takes over from there. The tests prepare records in the phone's store, often behind the back
 * of the sync queue, then start a fake backend that notes its requests and reconcile. They compare
 * the returned number of queued writes with the requests that arrived. The store and the queue are
 * shared by all steps of a test, so the order of saving, emptying and starting matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { keyInTest } from '../../phone/testing.ts';
import { readOptionalJSON, writeJSON } from '../store/json.ts';
import { mergeRemoteRows } from '../sync/rowList.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { saveUserRecord } from '../sync/userRecord.ts';
import { JUMP_SESSIONS } from './games/gameSessions.ts';
import { CALORIE_GOAL_SURVEYS, type CalorieGoalSurvey } from './nutrition/calorieGoal.ts';
import { reconcileLocalUserDataToRemote } from './reconciliation.ts';
import { getStories, saveStory } from './social/stories.ts';
import { startBackend, startOffline } from './testing.ts';

// Hoisted code runs before the imports, so modules that read the location while they load find it.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * Leaves out requests that read. A path like "/x/story?action=save" splits into "", "x", "story",
 * so the third piece names the record type.
 */
const writesOf = (sent: ReturnType<typeof startBackend>) =>
  sent.filter(({ path }) => !/action=(list|get)/.test(path)).map(({ path, body }) => [path.split(/[/.?]/)[2], body.id]);
const ownersIn = async (key: string) =>
  (await readOptionalJSON<{ userId: string }[]>(keyInTest(key)))?.map(({ userId }) => userId);

beforeEach(startOffline);

test('what was saved offline is sent once, whether it waited or was lost from the queue', async () => {
  const story = { userId: '1007', userName: 'Ayşe', title: 'Su', story: '10 bardak', rating: 5 };
  await saveStory(story);
  // Loses the first story from the queue while it stays in the list. The second, saved next, still
  // waits in the queue.
  await writeJSON(keyInTest('VE_SYNC_QUEUE'), []);
  await saveStory(story);
  expect(await reconcileLocalUserDataToRemote('1007')).toBe(0);
  const sent = startBackend();
  // Counts 1 although two stories go out: the lost one is queued anew, the other was waiting
  // already.
  expect(await reconcileLocalUserDataToRemote('1007')).toBe(1);
  expect(await reconcileLocalUserDataToRemote('1007')).toBe(0);
  const stories = (await getStories('1007')).filter(({ userId }) => userId === '1007');
  expect(writesOf(sent).sort()).toEqual(stories.map(({ id }) => ['story', id]).sort());
  expect(stories.map(({ syncStatus }) => syncStatus)).toEqual(['synced', 'synced']);
});

test('what another phone has sent is fetched, and never sent back', async () => {
  const sent = startBackend();
  const round = { id: 'jump-1', userId: '1007', jumps: 5, score: 5, createdAt: '2026-03-28T10:00:00.000Z' };
  // Stores the round the way a fetched row is stored, so it counts as known to the backend.
  await mergeRemoteRows(JUMP_SESSIONS, '1007', [round]);
  expect(await reconcileLocalUserDataToRemote('1007')).toBe(0);
  expect(writesOf(sent)).toEqual([]);
});

test('contacts that the backend has are not sent again: another phone may have newer ones, and these are taken up', async () => {
  const settings = (number: string, updatedAt: string) => ({
    contacts: [{ id: 'contact-1', phone: number }],
    countdownSeconds: 120,
    speakerOnCall: true,
    updatedAt,
  });
  const ahead = settings('1', '2099-01-01T00:00:00.000Z'); // saved while the phone's clock was wrong
  await writeJSON(keyInTest('VE_EMERGENCY_SETTINGS:1007'), { ...ahead, userId: '1007', syncStatus: 'synced' });
  const sent = startBackend({ 'action=get': { success: true, data: settings('2', '2026-03-28T10:00:00.000Z') } });
  await reconcileLocalUserDataToRemote('1007');
  expect(writesOf(sent)).toEqual([]);
  // The backend's number wins although its time is 73 years behind: the phone's record has no
  // changedAt, and updatedAt is not compared for which is later.
  expect(await readOptionalJSON(keyInTest('VE_EMERGENCY_SETTINGS:1007'))).toMatchObject({
    contacts: [{ phone: '2' }, {}, {}],
  });
});

test('answers that are saved in the middle of it are not replaced by the earlier ones', async () => {
  const texts = new Map<string, string>();
  phone.store = memoryStore(texts);
  const answers = { heightCm: 170, weightKg: 70 };
  const save = (age: number) =>
    saveUserRecord(CALORIE_GOAL_SURVEYS, '1007', () => ({ ...answers, age }) as CalorieGoalSurvey);
  await save(30);
  // With the queue emptied, the answers for age 30 look lost, so reconciliation has a reason to
  // queue them again.
  await writeJSON(keyInTest('VE_SYNC_QUEUE'), []);
  const sent = startBackend();
  let isRead = false;
  let saved: Promise<unknown> | undefined;
  // Saves age 31 at the worst moment: after reconciliation has read the old answers, when the
  // queue is next read. The save starts in a later microtask because this read must return first,
  // and `??=` keeps the save's own reads from starting another.
  texts.get = (key) => {
    isRead ||= key === 'VE_CALORIE_GOAL_SURVEY:1007';
    if (isRead && key === 'VE_SYNC_QUEUE') saved ??= Promise.resolve().then(() => save(31));
    return Map.prototype.get.call(texts, key);
  };
  await reconcileLocalUserDataToRemote('1007');
  await saved;
  // The new answers may have been queued after the reconciliation's own sending, so the queue is
  // sent once more before the last request is looked at.
  await syncPendingIfConfigured();
  expect(sent.findLast(({ path }) => path.endsWith('/survey'))?.body).toMatchObject({ age: 31 });
});

test('nobody else’s records are ever sent for an account', async () => {
  const sent = startBackend();
  const row = { id: 'a', title: 'Ayran', createdAt: '2026-03-28T10:00:00.000Z', updatedAt: '2026-03-28T10:00:00.000Z' };
  // The demo user, a row without an owner and another account: none of them is 1007.
  const rows = ['0', '', '1009'].map((userId) => ({ ...row, id: `of ${userId}`, userId }));
  const lists = ['VE_CONSUMPTION_LOG', 'VE_CUSTOM_BEVERAGES', 'VE_WALK_HISTORY', 'VE_JUMP_SESSIONS'];
  for (const key of lists) await writeJSON(keyInTest(key), rows);
  await writeJSON(keyInTest('VE_FRIEND_CHALLENGES'), [
    { ...row, creatorUserId: '0', participants: [], syncStatus: 'pending' },
  ]);
  await writeJSON(keyInTest('VE_EMERGENCY_SETTINGS:1009'), { contacts: [{ id: 'contact-1', phone: '5551234' }] });
  await writeJSON(keyInTest('VE_BODY_METRICS:0'), { currentWeight: '70' });
  await writeJSON(keyInTest('VE_BODY_METRICS:1007'), { currentWeight: '80' });
  expect(await reconcileLocalUserDataToRemote('0')).toBe(0);
  // The blanks are trimmed off, and the 1 is user 1007's body metrics, the one record here that is
  // theirs.
  expect(await reconcileLocalUserDataToRemote(' 1007 ')).toBe(1);
  for (const key of lists) expect(await ownersIn(key)).toEqual(['0', '', '1009']);
  expect(writesOf(sent)).toEqual([['body_metrics', undefined]]);
  // Covers the reading requests too. A body that names no user passes.
  expect(sent.every(({ body }) => (body.userId ?? '1007') === '1007')).toBe(true);
  expect(await getSyncQueue()).toEqual([]);
});
