import { readdirSync, readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import { SUPPORTED_LANGUAGES } from '../core/i18n/languages.ts';
import { translationOverrides } from '../core/i18n/overrides.ts';
import { type Catalogue, faultsOf, faultsOfText, type Notes, type Tree } from './rules.ts';

const names = readdirSync(import.meta.dirname).filter((name) => name.endsWith('.json'));
const read = (name: string) =>
  names.includes(`${name}.json`) ? JSON.parse(readFileSync(`${import.meta.dirname}/${name}.json`, 'utf8')) : {};
const languages = SUPPORTED_LANGUAGES.map(({ code }) => code);
/** Everyday work asks for English and Turkish; `.ci/run` asks for all 30. */
const checked = process.env.ALL_LANGUAGES ? languages : ['en', 'tr'];

test.each(checked)('the %s catalogue is whole and keeps to the rules', (code) => {
  const catalogue = { code, tree: read(code), supplement: read(`${code}.extra`) };
  expect(
    faultsOf(catalogue, read('en'), read('keys')),
    `"node src/locales/build.ts lines ${code} --open" prints what is open, "add ${code}" takes the translations`,
  ).toEqual([]);
});

test('every language shows the latest night in its own words', () => {
  const texts = Object.values(translationOverrides).map(({ sleepAnalysis }) => sleepAnalysis);
  expect(texts).toHaveLength(30);
  expect(languages.filter((code) => !translationOverrides[code])).toEqual([]);
  for (const text of texts) {
    expect(Object.values(text).filter(Boolean)).toHaveLength(11);
    expect(text.latestSleepRem).toBe('REM');
  }
  expect(new Set(texts.map((text) => text.loadingMessage)).size).toBe(30);
});

test.each([
  ['tr', 'walk.km', 'Goal {{km}} km', 'Hedef {{kilometre}} km', 'placeholders'],
  ['tr', 'jump.total', 'Total: {value}', 'Toplam: {{value}}', 'placeholders'],
  ['de', 'walk.km', 'Goal {{km}} km', 'Ziel {{km}} km }', 'stray brace'],
  ['de', 'order', '{0} None|{1} One|[2,*] {{count}} orders', '{0} Keine|{1} {{count}}', 'three forms'],
  ['de', 'home.a', 'Welcome to Velmora', 'Willkommen', 'name Velmora'],
  ['de', 'home.a', 'Well done 💪💧', 'Gut gemacht 💧💪', 'emoji'],
  ['de', 'home.a', 'Reach 10,000 steps in 7 days', 'Erreiche 10.000 Schritte', 'lacks the number 7'],
  ['fa', 'home.a', 'Last 7 days', '۷ روز گذشته', 'digits'],
  ['el', 'home.a', 'Water tracking', 'Water tracking', 'script'],
  ['fr', 'home.a', 'Done!', 'Terminé !', 'no-break space before'],
  ['fr', 'home.a', '{{value}} kg', '{{value}} kg', 'no-break space before a unit'],
  ['tr', 'home.a', 'Daily steps', 'Gunluk adım', 'Turkish letters'],
  ['de', 'voice.walk.half', 'Half of it is done', '50 % geschafft', 'no signs'],
  ['de', 'emergencyMessage.userFallback', 'User', 'Benutzerin oder Benutzer', undefined],
  ['de', 'emergencyMessage.userFallback', 'User', 'Benutzerinnen oder Benutzer', 'cut at 24'],
  ['tr', 'profileScreen.hourShort', ' h', ' sa', undefined],
  ['de', 'profileScreen.hourShort', 'h', ' Std.', 'blank'],
  ['nl', 'home.a', '10,000 steps after 7:00 PM', '10.000 stappen na 19.00 uur', undefined],
])('%s %s: "%s" as "%s"', (code, path, source, text, reason) => {
  const faults = faultsOfText(code, path, source, text);
  if (reason) expect(faults.join()).toContain(reason);
  else expect(faults).toEqual([]);
});

describe('a catalogue', () => {
  const english: Tree = {
    common: { kg: '{{value}} kg', water: 'Water', open: 'Open' },
    profileScreen: { 'friendStatus.active': 'Active' },
    app: { fresh: 'A new text' },
  };
  const notes: Notes = {
    'common.kg': {},
    'common.water': {},
    'common.open': { englishOnly: true },
    'profileScreen.friendStatus.active': {},
  };
  const german: Catalogue = {
    code: 'de',
    tree: {
      common: { kg: '{{value}} kg', water: 'Wasser' },
      profileScreen: { 'friendStatus.active': 'Active', friendStatus: { active: 'Aktiv' } },
      app: { fresh: 'Ein neuer Text' },
    },
    supplement: { 'common.kg': '{{value}} kg', 'common.open': 'Öffnen' },
  };
  const turkish: Catalogue = {
    code: 'tr',
    tree: {
      common: { kg: '{{value}} kg', water: 'Su' },
      profileScreen: { 'friendStatus.active': 'Aktif' },
      app: { fresh: 'Yeni bir metin' },
    },
    supplement: { 'common.kg': '{{value}} kg', 'common.open': 'Aç' },
  };
  const pathsOf = (catalogue: Catalogue) => faultsOf(catalogue, english, notes).map(({ path }) => path);

  test('is whole with its supplement, whichever form its dotted names take', () => {
    expect(pathsOf(german)).toEqual([]);
    expect(pathsOf(turkish)).toEqual([]);
  });

  test('in English needs the meaning of each text of the app', () => {
    const faultsWith = (note?: Notes) =>
      faultsOf({ code: 'en', tree: english, supplement: {} }, english, { ...notes, ...note });
    expect(faultsWith()).toMatchObject([{ path: 'app.fresh' }]);
    expect(faultsWith({ 'app.fresh': {} })).toMatchObject([{ path: 'app.fresh' }]);
    expect(faultsWith({ 'app.fresh': { meaning: 'a title' } })).toEqual([]);
  });

  test.each<[string, Catalogue, string]>([
    ['lacks a text', { ...german, tree: { ...german.tree, common: { water: 'Wasser' } } }, 'common/kg'],
    ['has a group for a text', { ...german, tree: { ...german.tree, common: { kg: { a: 'kg' } } } }, 'common/kg/a'],
    ['translates the English form', { ...turkish, code: 'de' }, 'profileScreen/friendStatus.active'],
    ['lacks a new text of the app in Turkish', { ...turkish, tree: { ...turkish.tree, app: {} } }, 'app/fresh'],
    ['lacks a new text of the app in German', { ...german, tree: { ...german.tree, app: {} } }, 'app/fresh'],
    ['leaves a text in English', { ...german, supplement: { 'common.open': 'Öffnen' } }, 'common.kg'],
    ['leaves an English-only text open', { ...german, supplement: { 'common.kg': '{{value}} kg' } }, 'common.open'],
  ])('is refused when it %s', (_, catalogue, path) => {
    expect(pathsOf(catalogue)).toContain(path);
  });
});
