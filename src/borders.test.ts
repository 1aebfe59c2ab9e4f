import { globSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

/** Each builds on those before it. What is not named here is a room. */
const ORDER = 'shared package.json locales assets phone core ui device room app main.tsx server'.split(' ');
const IMPORTED = /\b(?:from|import)\b[\s(]*['`](\..+?)['`]/g;
const SCREEN_PART = /\.(tsx|css)$|\/use[A-Z]\w*\.ts$/;

const placeOf = (folder: string) => ORDER.indexOf(ORDER.includes(folder) ? folder : 'room');

/** What to do instead, if the file may not import this. */
function ruleAgainst(file: string, imported: string): string | undefined {
  const [from = '', to = ''] = [file, imported].map((path) => path.replace('src/', '').split('/')[0]);
  if (from === to) return undefined;
  if (from === 'server') {
    return placeOf(to) <= placeOf('locales')
      ? undefined
      : 'The server takes only `shared` and `locales`: move what both need to `shared`.';
  }
  if (placeOf(to) > placeOf(from)) {
    return `\`${to}\` builds on \`${from}\`, never the other way round: move down what both need, or pass it in.`;
  }
  const isScreenPart = placeOf(to) === placeOf('room') && SCREEN_PART.test(imported);
  return isScreenPart
    ? 'Of another room take services and rules. Screen parts and hooks for both go to `ui`.'
    : undefined;
}

test('every import follows the order of the folders', () => {
  const cwd = join(import.meta.dirname, '..');
  const files = globSync('{src,server}/**/*.{ts,tsx}', { cwd, exclude: ['**/*.test.*', '**/testing.*'] });
  const imports = files.flatMap((file) =>
    [...readFileSync(join(cwd, file), 'utf8').matchAll(IMPORTED)].map(([, path = '']) => ({ file, path })),
  );
  expect(imports.length).toBeGreaterThan(3000);
  const broken = imports.flatMap(({ file, path }) => {
    const rule = ruleAgainst(file, join(dirname(file), path));
    return rule ? `${file} imports ${path}. ${rule}` : [];
  });
  expect(broken).toEqual([]);
});
