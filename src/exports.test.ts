import { globSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const FOR_TESTS = /\.test\.|\btest(s|ing)\b|testPhone/;
const DOC_AND_NAME =
  /(\/\*\*(?:(?!\*\/).)*\*\/\n)?^export (?:default )?(?:async )?(?:const|function\*?|class) (\w+)/gms;

const cwd = `${import.meta.dirname}/..`;
const files = globSync(['vite.config.ts', '{build,server,src}/**/*.{ts,tsx}'], { cwd });
const texts = files.filter((file) => !FOR_TESTS.test(file)).map((file) => readFileSync(`${cwd}/${file}`, 'utf8'));

test('whatever the app exports has a caller, or is marked @public', () => {
  const used = new Map<string, number>();
  for (const text of texts) {
    const code = text.replace(/\/\*.*?\*\//gs, '').replace(/^\s*\/\/.*/gm, '');
    for (const [word] of code.matchAll(/\w+/g)) used.set(word, (used.get(word) ?? 0) + 1);
  }
  const exported = texts.flatMap((text) => [...text.matchAll(DOC_AND_NAME)]);
  expect(exported.length).toBeGreaterThan(1000);
  const idle = exported.filter(([, doc = '', name = '']) => used.get(name) === 1 && !doc.includes('@public'));
  expect(
    idle.map(([, , name]) => name),
    'use each of these (a screen in its routes.ts), or remove it',
  ).toEqual([]);
});

test('the app imports nothing of its tests', () => {
  const imported = texts.flatMap((text) => [...text.matchAll(/(?<=(?:from |import\()')\..*?(?=')/g)]).map(String);
  expect(imported.length).toBeGreaterThan(1000);
  expect(imported.filter((path) => FOR_TESTS.test(path))).toEqual([]);
});
