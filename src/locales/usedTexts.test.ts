import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { translationOverrides } from '../core/i18n/overrides.ts';
import english from './en.json' with { type: 'json' };

const SOURCES = new URL('..', import.meta.url);

const hasText = (key: string, catalogue: unknown = english) => {
  let node = catalogue;
  const names = key.split('.');
  while (names.length > 0 && typeof node === 'object' && node !== null) {
    const whole = (node as Record<string, unknown>)[names.join('.')];
    if (typeof whole === 'string') return true;
    node = (node as Record<string, unknown>)[names.shift() as string];
  }
  return typeof node === 'string';
};

test('every key that the code names has a text', () => {
  const files = readdirSync(SOURCES, { recursive: true, encoding: 'utf8' }).filter(
    (name) => /\.tsx?$/.test(name) && !/\.test\.tsx?$/.test(name),
  );
  const missing = files.flatMap((file) => {
    const code = readFileSync(new URL(file, SOURCES), 'utf8');
    return [...code.matchAll(/(?:\bt\(\s*|(?='app\.\w))'([\w.-]+)'\s*[,)\]]/g)]
      .filter(([, key]) => !hasText(key as string) && !hasText(key as string, translationOverrides.en))
      .map(([, key]) => `${file}: ${key}`);
  });
  expect(missing).toEqual([]);
});
