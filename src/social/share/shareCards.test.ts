import { beforeAll, expect, test } from 'vitest';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { type BodyMetricsState, normalizeBodyMetricsState } from '../../core/records/body/bodyMetrics.ts';
import { buildWeightChart } from './bodyProgress.ts';
import { buildShareCards, type ShareFigures, shareAllText } from './shareCards.ts';

beforeAll(textsReady);

const cardsOf = (figures: Partial<ShareFigures>) =>
  buildShareCards({ userName: 'Ece', isLosingAnAim: true, points: 12.5, ...figures }, i18n.t);
const bodyCard = (body: Partial<BodyMetricsState>) => cardsOf({ body: normalizeBodyMetricsState(body) }).at(-1);

test('a loss of weight is told, a gain is not told as a loss', () => {
  expect(bodyCard({ startWeight: '80', currentWeight: '77.5', heightCm: '175' })).toMatchObject({
    value: 'BMI 25.3 • -2.5 kg',
    detail: '2.5 kg lost since the start',
    shareText: expect.stringContaining('lost 2.5 kg'),
  });
  const gained = bodyCard({ startWeight: '70', currentWeight: '71.2', heightCm: '175' });
  expect(gained?.shareText).toBe('Ece has a BMI of 23.2 on Velmora and now weighs 71.2 kg.');
  expect(bodyCard({ currentWeight: '70' })?.shareText).toBe(
    'Ece tracks their weight with Velmora and now weighs 70.0 kg.',
  );
});

test('of who should not lose weight, neither lost kilograms nor saved calories are told', () => {
  const body = normalizeBodyMetricsState({ startWeight: '46', currentWeight: '42', heightCm: '165' });
  const cards = cardsOf({ isLosingAnAim: false, body, calories: { value: 520, target: 1538, saved: 1018 } });
  expect(cards.at(-1)).toMatchObject({
    title: 'Weight Chart',
    value: '42.0 kg',
    shareText: 'Ece has a BMI of 15.4 on Velmora and now weighs 42.0 kg.',
  });
  expect(cards.find(({ id }) => id === 'calories')).toMatchObject({ shareText: 'Consumed today: 520 kcal' });
});

test('what was not measured is neither shown as 0 nor shared', () => {
  const cards = cardsOf({ water: { value: 3, target: 10 }, sleep: null, body: normalizeBodyMetricsState({}) });
  expect(cards).toHaveLength(9);
  expect(cards[2]).toEqual({ id: 'sleep', icon: '😴', title: 'Sleep', value: '-', detail: 'No data' });
  expect(shareAllText(cards, i18n.t).split('\n')).toEqual([
    'My Velmora statistics',
    '',
    '💧 Water Tracking: 3/10 glasses (Progress toward your daily water goal)',
    '🏆 Velmora Score: 12.5 points (Your overall wellness score)',
  ]);
});

test.each([
  [7.5, '7.5 hours'],
  [8, '8 hours'],
])('%d hours of sleep read %s, as on the other screens', (hours, value) => {
  expect(cardsOf({ sleep: { hours, score: 80 } })[2]?.value).toBe(value);
});

test.each([
  [
    [80, 79, 77],
    [7, 32, 81],
  ],
  [
    [70, 70],
    [81, 81],
  ],
  [
    [99, 70, 70, 70, 70, 70, 70.3],
    [81, 81, 81, 81, 81, 44],
  ],
  [[70], undefined],
])('the weights %o are charted at the heights %o', (weights, heights) => {
  const chart = buildWeightChart(weights.map((weight) => ({ weight, recordedAt: '' })));
  expect(chart?.points.map(({ y }) => Math.round(y))).toEqual(heights);
});
