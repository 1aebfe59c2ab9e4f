import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DAY_CHANGE_EVENT } from '../../core/day/dayChange.ts';
import { startSession } from '../../core/session/session.ts';
import { noteUserChange } from '../../core/session/signOuts.ts';
import { declareKey, declareUserKey, loadDeclarations } from '../../core/store/declarations.ts';
import { readOptionalJSON, writeJSON } from '../../core/store/json.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { PendingState } from '../layout/PendingState.tsx';
import { showScreen } from '../testing.tsx';
import { type ScreenDataSource, useScreenData } from './useScreenData.ts';

function Screen({ route }: { route: ScreenDataSource<string, string> }) {
  const status = useScreenData(route);
  return status.data ? <h1>{[status.data, status.remote].join('/')}</h1> : <PendingState of={status} />;
}
const expectShown = (text: string) => expect.poll(() => document.querySelector('h1')?.textContent).toBe(text);

const userNote = declareUserKey('note:')('0');
const NOTE = declareKey({ key: 'note', atAccountChange: 'setAside' });

beforeAll(loadDeclarations); // a change of user needs all of them, and a busy machine long to serve them

beforeEach(() => {
  phone.store = memoryStore();
});

test('shows the phone’s data before the refresh ends, and follows the store', async () => {
  const server = Promise.withResolvers<string>();
  await writeJSON(userNote, 'first');
  const read = async () => String(await readOptionalJSON(userNote));
  await showScreen(Screen, { read, refresh: () => server.promise, watch: ['note:'] });
  await expectShown('first/');
  await writeJSON(userNote, 'second');
  await expectShown('second/');
  server.resolve('remote');
  await expectShown('second/remote');
});

test('a read from before midnight does not replace one from after it', async () => {
  const yesterday = Promise.withResolvers<string>();
  const read = vi.fn().mockReturnValueOnce(yesterday.promise).mockResolvedValue('today');
  await showScreen(Screen, { read });
  await expect.poll(() => read.mock.calls.length).toBe(1);
  phone.events.emit(DAY_CHANGE_EVENT, '2026-05-04');
  await expectShown('today/');
  yesterday.resolve('yesterday');
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  await expectShown('today/');
});

test('a write during the first read does not hold back its result', async () => {
  const first = Promise.withResolvers<string>();
  const read = vi
    .fn()
    .mockReturnValueOnce(first.promise)
    .mockReturnValue(new Promise(() => {}));
  await showScreen(Screen, { read, watch: ['note'] });
  await expect.poll(() => read.mock.calls.length).toBe(1);
  await writeJSON(NOTE, 1);
  await expect.poll(() => read.mock.calls.length).toBe(2);
  first.resolve('first');
  await expectShown('first/');
});

test('a read ends once the screen has its data or newer', async () => {
  const [second, third] = [Promise.withResolvers<string>(), Promise.withResolvers<string>()];
  const read = vi
    .fn()
    .mockResolvedValueOnce('first')
    .mockReturnValueOnce(second.promise)
    .mockReturnValueOnce(third.promise);
  let reread = async () => {};
  await showScreen(
    ({ route }: { route: ScreenDataSource<string, string> }) => {
      const status = useScreenData(route);
      reread = status.reread;
      return <h1>{status.data}</h1>;
    },
    { read },
  );
  await expectShown('first');
  const events: string[] = [];
  void reread().then(() => events.push('ended'));
  await expect.poll(() => read.mock.calls.length).toBe(2);
  void reread();
  await expect.poll(() => read.mock.calls.length).toBe(3);
  second.resolve('second');
  await new Promise(requestAnimationFrame);
  events.push('third');
  third.resolve('third');
  await expectShown('third');
  await expect.poll(() => events).toEqual(['third', 'ended']);
});

test('the next user sees nothing of the former one', async () => {
  const refresh = vi
    .fn()
    .mockResolvedValueOnce('secret')
    .mockReturnValue(new Promise(() => {}));
  await showScreen(Screen, { read: async ({ id }) => id, refresh });
  await expectShown('0/secret');
  await startSession({ id: '7', name: 'Ayla', email: 'ayla@mail.org' });
  noteUserChange();
  await expectShown('7/');
});

test('a failed read can be tried again', async () => {
  await showScreen(Screen, { read: vi.fn().mockRejectedValueOnce(new Error('closed')).mockResolvedValue('there') });
  await page.getByRole('button', { name: 'Try again' }).click();
  await expectShown('there/');
});

test('a refresh that failed offline runs again when the network is back', async () => {
  const refresh = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue('news');
  await showScreen(Screen, { read: async () => 'own', refresh });
  await expectShown('own/');
  await expect.poll(() => refresh.mock.calls.length).toBe(1);
  dispatchEvent(new Event('online'));
  await expectShown('own/news');
});
