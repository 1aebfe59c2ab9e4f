/*
 * Checks the rules behind the admin screens on plain data, without drawing anything: member
 * figures, country counts, search, form values, broadcast results, company access and employee
 * scores. Most cases go through a normalizer first, so they also fix how incomplete or differently
 * named fields are read.
 */
import { expect, test, vi } from 'vitest';
import { i18n } from '../core/i18n/i18n.ts';
import {
  averageScore,
  compareGlobally,
  filterInvites,
  normalizeCalisan,
  normalizeInvite,
} from './corporate/corporateRules.ts';
import { resolveCompany } from './corporate/corporateService.ts';
import { DEMO_EMPLOYEES, getScopedDemoCalisanlar } from './corporate/demoCompany.ts';
import { departmentOf } from './corporate/employeeTexts.ts';
import {
  judgeBroadcast,
  MAIL_DEFAULTS,
  memberMetrics,
  normalizeUser,
  toFoodEdit,
  toMailSettings,
} from './panel/panelRules.ts';
import { countCountries, createSearch } from './rows.ts';

test('what is not known of a member is not counted', () => {
  // Months count from 0, so "now" is 20 March 2026. Only the third member is new: the second
  // joined in March of the year before, the fourth a minute before the month began. A `corporate`
  // of 1 is not `true`, "banned" is neither active nor inactive, and both spellings of Turkey make
  // one country.
  const members = [
    {},
    { ulke: '-', corporate: 1, status: 'banned', createdAt: new Date(2025, 2, 10).toISOString() },
    { country: 'Turkey', durum: 'active', corporate: true, created_at: new Date(2026, 2, 1).toISOString() },
    { country: 'Turkiye', status: 'inactive', createdAt: new Date(2026, 1, 28, 23, 59).toISOString() },
  ].map(normalizeUser);
  expect(memberMetrics(members, new Date(2026, 2, 20))).toMatchObject({
    ...{ total: 4, active: 1, inactive: 1, corporate: 1, newThisMonth: 1, countries: 1 },
  });
});

test('countries go by count, then by first occurrence, the unknown last', () => {
  // Names in two languages are merged: Almanya and Germany make 2. Germany precedes Turkey, also
  // 2, because Almanya comes before Turkiye in the input. The three empty entries go last in spite
  // of the highest count.
  const counts = countCountries(['', '', '', 'France', 'Almanya', 'Turkiye', 'Turkey', 'Germany']);
  expect(counts.map(({ ulke, sayi }) => `${ulke} ${sayi}`)).toEqual(['Germany 2', 'Turkey 2', 'France 1', ' 3']);
});

// Dotted and dotless i have to match in either case, and spaces around the text are ignored. A
// blank search finds everything.
test.each([
  { typed: ' ALI ', found: ['Ali', 'İSMAİL ALİ'] },
  { typed: 'ismail', found: ['İSMAİL ALİ'] },
  { typed: 'IŞIK', found: ['ışık'] },
  { typed: ' ', found: ['Ali', 'İSMAİL ALİ', 'ışık'] },
])('the search for "$typed" finds $found', ({ typed, found }) => {
  expect(createSearch(['Ali', 'İSMAİL ALİ', 'ışık'], (name) => [name])(typed)).toEqual(found);
});

test('forms are sent with their defaults, either decimal mark, thousands and the password as typed', () => {
  // The dot in "1.250" marks thousands, the one in "210.5" decimals. An empty number becomes 0,
  // and empty ingredients between commas are dropped.
  const food = { name: ' Pilav ', sampleCount: '1.250', avgCalories: '210.5', avgPortion: '', confidence: '0,8' };
  expect(toFoodEdit({ ...food, notes: '', model: '', ingredients: ' pirinç, ,yağ,' })).toMatchObject({
    ...{ name: 'Pilav', sampleCount: 1250, averageCalories: 210.5, averagePortionGrams: 0, averageConfidence: 0.8 },
    latestIngredients: ['pirinç', 'yağ'],
  });
  // A port that is no number and a blank sender name fall back to defaults, while the password
  // keeps its spaces.
  expect(toMailSettings({ ...MAIL_DEFAULTS, smtpPort: 'abc', smtpPassword: ' a ', fromName: ' ' })).toMatchObject({
    ...{ smtpPort: 587, smtpPassword: ' a ', fromName: 'Velmora' },
  });
});

// The first row reports 2 sent but no devices: the lack of devices decides before the other
// counts.
test.each([
  { devices: 0, sent: 2, failed: 0, key: 'noActivePhones' },
  { devices: 3, sent: 0, failed: 3, key: 'deliveryFailed' },
  { devices: 6, sent: 5, failed: 1, key: 'partial' },
  { devices: 6, sent: 6, failed: 0, key: 'sent' },
])('a broadcast with $sent sent and $failed failed is $key', ({ key, ...counts }) => {
  expect(judgeBroadcast({ users: 1, ...counts }).key).toBe(key);
});

// The company asked for never widens access: a member sees the own company or none, and a demo
// user the demo company.
test.each([
  { isDemoUser: false, corporateId: '1001', asked: 'demo-kurumsal', shown: { id: '1001', isDemo: false } },
  { isDemoUser: false, corporateId: '1001', asked: '1002', shown: { id: '1001', isDemo: false } },
  { isDemoUser: false, corporateId: null, asked: '0', shown: null },
  { isDemoUser: true, corporateId: null, asked: '1001', shown: { id: 'demo-kurumsal', isDemo: true } },
])('asked for $asked, company $corporateId sees $shown', ({ asked, shown, ...access }) => {
  expect(resolveCompany({ ...access, isAllowed: true, isCorporateMember: true }, asked)).toEqual(shown);
});

test('missing scores are derived, missing texts are not invented', () => {
  const employees = [{ puan: 50 }, { aylikScore: '0', monthlyScore: 40 }, { aylikScore: '12', toplamScore: 7 }].map(
    normalizeCalisan,
  );
  // From 50 points alone come 50 for the month, 500 for the year and 550 in total. A monthly score
  // of "0" is a known value, so the 40 under the other name does not replace it.
  expect(employees).toMatchObject([
    { aylikScore: 50, yillikScore: 500, toplamScore: 550, gunlukScore: 0, ad: '', ulke: '', departman: '' },
    { aylikScore: 0 },
    { aylikScore: 12, toplamScore: 7 },
  ]);
  // The monthly scores 50, 0 and 12 average 20.67, rounded to 21. An empty list gives 0 rather
  // than a division by zero.
  expect([averageScore(employees), averageScore([])]).toEqual([21, 0]);
});

test('a department shows as it was typed; only one that the server does not know is translated', () => {
  // Translation now returns its key, so a translated department can be told from a typed one.
  vi.spyOn(i18n, 't').mockImplementation(((key: string) => key) as never);
  const shown = [{}, { departmanKey: 'app.stored.department' }].map((more) =>
    departmentOf(normalizeInvite({ departman: 'Genel', ...more }, 0)),
  );
  expect(shown).toEqual(['Genel', 'app.stored.department']);
});

test('expired invitations are listed under all of them only', () => {
  // The two empty rows count as "hazir", the state of an invitation that names none.
  const rows = [{ durum: 'suresi doldu' }, {}, {}].map(normalizeInvite);
  expect(filterInvites(rows, 'tumu')).toEqual(rows);
  expect(filterInvites(rows, 'hazir')).toEqual(rows.slice(1));
  expect(filterInvites(rows, 'kullanildi')).toEqual([]);
});

test('the demo company is ranked among the invented ones, each employee once', () => {
  const world = compareGlobally(getScopedDemoCalisanlar('demo-kurumsal'), DEMO_EMPLOYEES);
  expect(world.everybody).toHaveLength(8);
  expect(world.standings[0]).toMatchObject({ sirketId: 'demo-kurumsal', calisanSayisi: 3, toplamScore: 31_950 });
  // Leading the company standings does not mean leading elsewhere: another company has the most
  // steps, and the best employee is third.
  expect([world.stepsLeader?.sirketId, world.best?.id, world.bestRank]).toEqual(['kuzey', 'corp-demo-1', 3]);
});
