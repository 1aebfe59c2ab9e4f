import { expect, test, vi } from 'vitest';
import { COUNTRY_OPTIONS, findCountries, getCountryCodeFromValue, getLocalizedCountryName } from './countries.ts';

test('the countries are complete and stand in the order of their names', () => {
  const names = COUNTRY_OPTIONS.map(({ name }) => name);
  expect(new Set(names).size).toBe(196);
  expect(names).toEqual(names.toSorted());
  expect(COUNTRY_OPTIONS.every(({ code }) => /^[A-Z]{2}$/.test(code))).toBe(true);
});

test.each([
  { value: ' de ', code: 'DE', why: 'a code, in any case' },
  { value: 'GERMANY', code: 'DE', why: 'an English name, in any case' },
  { value: "cote d'ivoire", code: 'CI', why: 'a name with a sign' },
  { value: 'UK', code: 'GB', why: 'an alias' },
  { value: 'USA', code: 'US', why: 'an alias' },
  { value: 'Türkiye', code: 'TR', why: 'its own name' },
  { value: 'Bavaria', code: 'TR', why: 'unknown' },
  { value: 'constructor', code: 'TR', why: 'unknown, though every object has one' },
  { value: null, code: 'TR', why: 'missing' },
])('$value is $code: $why', ({ value, code }) => {
  expect(getCountryCodeFromValue(value)).toBe(code);
});

test('a search looks for a part of the English or the localized name', () => {
  expect(findCountries(' UNITED ').map(({ code }) => code)).toEqual(['AE', 'GB', 'US']);
  expect(findCountries('qq')).toEqual([]);
  expect(findCountries('ispan', 'tr')).toEqual([{ code: 'ES', name: 'Spain', label: 'İspanya' }]);
});

test.each([
  ['USA', 'en', ['US']],
  ['uk', 'en', ['GB', 'UA']],
  ['England', 'en', ['GB']],
  ['İngiltere', 'tr', ['GB']],
  ['abd', 'tr', ['US']],
  ['США', 'ru', ['US']],
])('"%s" in %s finds %s, the country of that name first', (typed, lang, codes) => {
  expect(findCountries(typed, lang).map(({ code }) => code)).toEqual(codes);
});

test('a country has its name in the language of the app, and its English one where the phone knows none', () => {
  expect(getLocalizedCountryName('Turkiye', 'de')).toBe('Türkei');
  expect(getLocalizedCountryName('Germany', 'tr')).toBe('Almanya');
  expect(getLocalizedCountryName('Czech Republic')).toBe('Czechia');
  expect(getLocalizedCountryName('Germany', 'not a language')).toBe('Germany');
  vi.stubGlobal('Intl', {});
  expect([getLocalizedCountryName('tr', 'fi'), getLocalizedCountryName('de', 'fi')]).toEqual(['Turkey', 'Germany']);
  vi.unstubAllGlobals();
});
