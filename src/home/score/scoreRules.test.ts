import { beforeAll, expect, test } from 'vitest';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { buildScoreShareText, hesaplaPuanlar, type ScoreCardInputs } from './scoreRules.ts';
import { allTimeTotal, buildYearlyScorePoints, withToday, withTotals } from './scoreTrends.ts';

beforeAll(textsReady);

const NOTHING: ScoreCardInputs = {
  isLosingAnAim: true,
  su: { bardak_sayisi: 0 },
  adim: { adim_sayisi: 0 },
  kilo: {},
  bmi: { deger: null },
  kalori: { gunluk_alinan: 0, hedef: 2000 },
  uyku: { saat: 0 },
  podium: {},
  ziplama: { jumps: 0, score: 0 },
  gidaSepeti: { sessions: 0, score: 0 },
  global: null,
  sosyal: null,
};
const cardOf = (inputs: Partial<ScoreCardInputs>) => hesaplaPuanlar({ ...NOTHING, ...inputs }, i18n.t);
const eaten = (gunluk_alinan: number) => ({ kalori: { gunluk_alinan, hedef: 2000 } });
const toGain = { isLosingAnAim: false };

test.each<[Partial<ScoreCardInputs>, number, string]>([
  [{}, 0, 'There is no sleep data for today'],
  [{ su: { bardak_sayisi: 20 } }, 30, '15/15 glasses'],
  [{ adim: { adim_sayisi: 12_345 } }, 123.5, '12,345 steps'],
  [{ kilo: { ilk: 80, son: 78.4 } }, 16, '80kg -> 78.4kg (-1.6kg)'],
  [{ kilo: { ilk: 80, son: 81 } }, -10, '(+1.0kg)'],
  [{ kilo: { ilk: 80 } }, 0, 'No data'],
  [{ bmi: { deger: 24.9 } }, 100, 'in the ideal range'],
  [{ bmi: { deger: 25.9 } }, 90, 'difference 1.0'],
  [{ bmi: { deger: 17.4 } }, 80, 'difference 1.1'],
  [{ bmi: { deger: 40 } }, 0, 'difference 15.1'],
  [eaten(1500), 250, 'deficit 500 kcal'],
  [eaten(900), 500, 'deficit 1,100 kcal'],
  [eaten(2300), -300, 'excess 300 kcal'],
  [{ ...toGain, ...eaten(520) }, 0, 'Consumed today: 520 kcal'],
  [{ ...toGain, ...eaten(2300) }, 0, 'Consumed today: 2,300 kcal'],
  [{ ...toGain, kilo: { ilk: 44, son: 42 } }, 0, '\n42 kg'],
  [{ ...toGain, kilo: { ilk: 42, son: 43.5 } }, 15, '42kg -> 43.5kg (+1.5kg)'],
  [{ uyku: { saat: 8 } }, 20, 'Exactly 8 hours'],
  [{ uyku: { saat: 7.9 } }, 15, '6 minutes away from 8 hours'],
  [{ uyku: { saat: 8.2 } }, -2, '12 minutes away from the 8-hour target'],
  [{ sosyal: { paylasim: 1, begeni: 2, yorum: 3 } }, 23, '2 likes'],
  [{ sosyal: { paylasim: 20 } }, 150, '20 shares'],
  [{ ziplama: { jumps: 40, score: 40 }, gidaSepeti: { sessions: 2, score: 7 } }, 47, '40 jumps'],
  [{ podium: { sira: 3 }, global: { sira: 5 } }, 50, 'Place 5'],
  [{ podium: { sira: 4 }, global: { sira: 6 } }, 0, 'Place 4'],
])('%j gives %d points: %s', (inputs, points, text) => {
  const { toplam, detaylar } = cardOf(inputs);
  expect(toplam).toBe(points);
  expect(detaylar.map(({ aciklama }) => aciklama).join('\n')).toContain(text);
});

test('the share text has both totals and every row with its sign', () => {
  const card = cardOf({ adim: { adim_sayisi: 1250 }, uyku: { saat: 7 } });
  const lines = buildScoreShareText(card, 1400, 'https://velmora.test', i18n.t).split('\n');
  expect(lines.slice(3, 8)).toEqual([
    'Today: 2.5',
    'Total: 1,400',
    '',
    'Water: 0/15 glasses (0)',
    'Steps: 1,250 steps (+12.5)',
  ]);
  expect(lines.at(-1)).toBe('https://velmora.test');
});

test('the all-time total counts twelve months, and today once', () => {
  const days = Array.from({ length: 365 }, (_, i) => ({
    dayKey: new Date(Date.UTC(2025, 4, 5 + i)).toISOString().slice(0, 10),
    value: 1,
  }));
  const months = buildYearlyScorePoints(days);
  expect([months[0], months[11]]).toEqual([
    { dayKey: '2025-06', value: 30 },
    { dayKey: '2026-05', value: 4 },
  ]);
  expect(allTimeTotal(withToday(days, 100.5))).toBe(337 + 101);
});

test('the card’s own total of a day goes before what was earned, also when it is 0 or less', () => {
  const days = [35, 35, 35, 0].map((value, i) => ({ dayKey: `2026-05-0${i + 1}`, value }));
  const totals = new Map([
    ['2026-05-01', -668],
    ['2026-05-02', 0],
  ]);
  expect(withTotals(days, totals).map(({ value }) => value)).toEqual([-668, 0, 35, null]);
});
