import { createInstance } from 'i18next';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { i18n as app, applyLanguage } from './i18n.ts';
import { ensureGoogleTranslatedCoverage, shouldTranslate } from './translationFill.ts';

/** The texts that were asked for, and what the service says to each: a translation, or the status of a refusal. */
let asked: string[] = [];
let answer: (text: string) => string | number = (text) => text.toUpperCase();

beforeEach(() => {
  phone.store = memoryStore();
  asked = [];
  answer = (text) => text.toUpperCase();
  vi.stubGlobal('fetch', async (address: string) => {
    const text = new URL(address, 'http://phone').searchParams.get('q') ?? '';
    asked.push(text);
    const said = answer(text);
    if (typeof said === 'number') return new Response('{}', { status: said });
    return Response.json([[[said.slice(0, 3), text], [said.slice(3)]], null, 'en']);
  });
});
afterAll(() => void vi.unstubAllGlobals());

const english = {
  common: { open: 'Open', 'deep.name': 'Steps' },
  zoo: 'Zebra',
  home: { hi: 'Hi {{name}},\n{{n}} left' },
};

async function fill(current = {}, known = {}) {
  const i18n = createInstance({ lng: 'de', resources: { de: { translation: structuredClone(current) } } });
  await i18n.init();
  await ensureGoogleTranslatedCoverage({ i18n, language: 'de', english, current, known });
  return (key: string) => i18n.t(key, { defaultValue: '-', skipInterpolation: true });
}

test.each<[string, string | undefined, boolean, string]>([
  ['Open', undefined, true, 'missing'],
  ['Open', ' ', true, 'blank'],
  ['Open', 'Open', true, 'still English'],
  ['Open', 'Auf', false, 'translated'],
  ['100 %', undefined, false, 'without words'],
  ['See HTTPS://velmora', undefined, false, 'with an address'],
  ['{0} None|{1} One|[2,*] Many', undefined, false, 'with forms for numbers'],
  ['x'.repeat(361), undefined, false, 'too long'],
])('%s, in the language %s: asked for is %s, being %s', (text, current, expected) => {
  expect(shouldTranslate(text, current)).toBe(expected);
});

test('translates what is missing, the first seen first, and asks for nothing twice', async () => {
  const t = await fill({ zoo: 'Zebra' }, { zoo: 'Zebra' });
  expect(asked).toEqual(['Steps', 'Open', 'Hi __VE_VAR_0__, __VE_VAR_1__ left']);
  expect([t('common.open'), t('common.deep.name'), t('home.hi')]).toEqual(['OPEN', 'STEPS', 'HI {{name}}, {{n}} LEFT']);
  asked = [];
  expect((await fill())('common.open')).toBe('OPEN');
  expect(asked).toEqual(['Zebra']);
  expect((await fill({ common: { open: 'Auf' } }))('common.open')).toBe('Auf');
});

test('a text that failed is no translation, and is asked for again', async () => {
  answer = (text) => (text === 'Open' ? 500 : text.replace('__VE_VAR_1__', ''));
  const t = await fill();
  expect([t('common.open'), t('home.hi'), t('zoo')]).toEqual(['-', '-', 'Zebra']);
  asked = [];
  await fill();
  expect(asked).toEqual(['Open', 'Hi __VE_VAR_0__, __VE_VAR_1__ left']);
});

test.each([
  ['there is no service', () => 404],
  ['the service is out of order', () => 502],
  [
    'there is no network',
    () => {
      throw new TypeError('Failed to fetch');
    },
  ],
])('stops asking when %s', async (_, said) => {
  const many = Object.fromEntries(Array.from({ length: 20 }, (_, i) => [`a${i}`, `Text ${i}`]));
  const i18n = createInstance();
  answer = said;
  const run = () => ensureGoogleTranslatedCoverage({ i18n, language: 'de', english: many });
  await Promise.all([run(), run()]);
  expect(asked).toHaveLength(6);
  expect(await phone.store.get('googleTranslateFallback:v3:de')).toBe('{}');
});

test('Turkish is whole: nothing is asked for', async () => {
  await applyLanguage('tr');
  await vi.waitFor(() => phone.store.get('googleTranslateFallback:v3:tr').then((text) => expect(text).toBe('{}')));
  expect(asked).toEqual([]);
  await app.changeLanguage('en');
});
