import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** Everything else in `src` is a room. */
const FOUNDATION = ['app', 'assets', 'core', 'device', 'locales', 'phone', 'shared', 'ui'];

test('biome.json knows every room, or imports could cross its borders', () => {
  const folders = readdirSync(import.meta.dirname, { withFileTypes: true }).filter((entry) => entry.isDirectory());
  const rooms = folders.map(({ name }) => name).filter((name) => !FOUNDATION.includes(name));
  const lists = readFileSync(`${import.meta.dirname}/../biome.json`, 'utf8').match(
    /(?<=\{)[a-z,]*\bhome\b[a-z,]*(?=\})/g,
  );
  expect(lists?.length).toBeGreaterThan(5);
  const missing = rooms.filter((room) => lists?.some((list) => !list.split(',').includes(room)));
  expect(missing, 'add each of these to every list of rooms in biome.json, beside "home"').toEqual([]);
});
