/*
 * Checks that lists changed through `longList` and `changeValues` match the store after outside
 * writes, a failed write and unusual text, and that the module-wide registry of declarations
 * refuses duplicates.
 */
import { expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { declareKey } from './declarations.ts';
import { changeValues, longList, readJSON, writeJSON } from './json.ts';

const LIST = declareKey({ key: 'LIST', atAccountChange: 'setAside' });

test('a remembered list is the stored one, whoever wrote it last and whatever failed', async () => {
  phone.store = memoryStore();
  const list = longList<{ n: number }>(LIST);
  const add = (n: number) => changeValues<[{ n: number }[]]>([list], (rows) => [[{ n }, ...rows]]);
  await add(1);
  await add(2);
  expect(await phone.store.get(LIST)).toBe('[{"n":2},\n{"n":1}]');
  await writeJSON(LIST, [{ n: 9 }]); // another tab
  await add(3);
  // Only the next `setMany` fails, so 4 is never stored and `add(5)` has to build on [3, 9], not
  // on a remembered list that already has 4.
  vi.spyOn(phone.store, 'setMany').mockRejectedValueOnce(new Error('full'));
  await expect(add(4)).rejects.toThrow('full');
  await add(5);
  expect(await readJSON(LIST, [])).toEqual([{ n: 5 }, { n: 3 }, { n: 9 }]);
});

test('a remembered list gives back every letter', async () => {
  phone.store = memoryStore();
  const list = longList<{ title: string }>(LIST);
  const rows = [{ title: 'Zeytinyağlı "fasulye" \\u011f 🥗' }, { title: 'شاي' }];
  await changeValues<[{ title: string }[]]>([list], () => [rows]);
  expect(await readJSON(LIST, [])).toEqual(rows);
});

test('a key or a sync entity that is declared twice is refused, for their records would mix', () => {
  const declare = (key: string) => declareKey({ key, atAccountChange: (rows) => rows, sentAs: { entity: 'pulse' } });
  declare('PULSES');
  // The key is new, but `PULSES` already holds the entity `pulse`.
  expect(() => declare('OTHER_PULSES')).toThrow('OTHER_PULSES');
  expect(() => declareKey({ key: 'LIST', atAccountChange: 'setAside' })).toThrow('LIST');
});
