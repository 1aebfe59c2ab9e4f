import { afterEach, expect, test, vi } from 'vitest';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { getCachedBodyMetrics, type Weighing } from '../../core/records/body/bodyMetrics.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import {
  bmiLabelKey,
  calculateBmi,
  createNumberOptions,
  healthyWeightRange,
  hydrateProfileFallback,
  isChange,
  isMovingAwayFromGoal,
  nearestIndex,
  normalizeState,
  parseWeightParts,
  progressPercent,
  targetReached,
  withPicked,
} from './weightRules.ts';
import { readBodyMetrics, resetStart, saveMeasurement } from './weightService.ts';
import { buildChartPoints, buildPeriodStatsSummary, buildProjectionSummary } from './weightTrend.ts';

afterEach(() => void vi.useRealTimers());

const DAY_MS = 86_400_000;
const NOW = Date.parse('2026-03-31T08:00:00Z');
/** Weighings that end now, so many days apart. */
const weighings = (weights: number[], days = 1) =>
  weights.map((weight, i) => ({
    weight,
    recordedAt: new Date(NOW - (weights.length - 1 - i) * days * DAY_MS).toISOString(),
  }));

test('the BMI, its bands and the healthy range', () => {
  expect(calculateBmi(70, 175)).toBe(22.9);
  expect([0, 18.4, 18.5, 25, 30].map(bmiLabelKey)).toEqual(['pending', 'low', 'ideal', 'high', 'obesity']);
  expect(healthyWeightRange(175)).toEqual({ min: 56.7, max: 76.3 });
});

test.each([
  { picked: { targetWeight: '75.0' }, isUnsaved: false },
  { picked: { heightCm: '175', startWeight: '81' }, isUnsaved: true },
  { picked: { currentWeight: '80' }, isUnsaved: true }, // weighed again
])('$picked is a change: $isUnsaved', ({ picked, isUnsaved }) => {
  const stored = { heightCm: '175', currentWeight: '80', targetWeight: '75', startWeight: '92', history: [] };
  expect(isChange(stored, picked)).toBe(isUnsaved);
});

test.each([
  { start: 80, target: 70, current: 75, percent: 50, away: false, reached: false },
  { start: 80, target: 70, current: 85, percent: -50, away: true, reached: false },
  { start: 80, target: 70, current: 60, percent: 100, away: false, reached: true },
  { start: 60, target: 70, current: 59, percent: -10, away: true, reached: false },
  { start: 60, target: 70, current: 70, percent: 100, away: false, reached: true },
  { start: 70, target: 70, current: 72, percent: 100, away: false, reached: false },
  { start: 80, target: 0, current: 85, percent: 0, away: false, reached: false },
])('from $start to $target, now $current', ({ percent, away, reached, ...goal }) => {
  expect([progressPercent(goal), isMovingAwayFromGoal(goal), targetReached(goal)]).toEqual([percent, away, reached]);
});

const MINUTE = 1 / 1440;

test.each([
  { weights: [90, 87], days: 7, start: 90, target: 0, kind: 'noGoal' },
  { weights: [90], days: 0, start: 90, target: 80, kind: 'needHistory' },
  { weights: [78, 77.4], days: 3 / 24, start: 78, target: 70, kind: 'needHistory' },
  { weights: [90, 87], days: 6, start: 90, target: 80, kind: 'needHistory' },
  { weights: [90, 89], days: 7 - MINUTE, start: 90, target: 80, kind: 'onTheWay' }, // the same day of the week
  { weights: [78, 72], days: 7, start: 78, target: 65, kind: 'tooFast' }, // 72 was typed for 77
  { weights: [80, 81], days: 7, start: 80, target: 75, kind: 'noPace' },
  { weights: [70, 85], days: 7, start: 85, target: 75, kind: 'noPace' }, // the start weight gives the direction
  { weights: [74, 76], days: MINUTE, start: 74, target: 75, kind: 'reached' },
])('$weights in $days days from $start to $target project $kind', ({ weights, days, kind, ...goal }) => {
  expect(buildProjectionSummary(weighings(weights, days), goal, NOW).kind).toBe(kind);
});

test('a weighing that was corrected the same day counts nowhere', () => {
  const [mistyped] = weighings([106, 96], MINUTE) as [Weighing, Weighing];
  const history = weighings([97, 96], 7).toSpliced(1, 0, mistyped);
  const goal = { start: 97, target: 90 };
  expect(buildProjectionSummary(history, goal, NOW)).toMatchObject({ kind: 'onTheWay', kgPerWeek: 1 });
  const week = buildPeriodStatsSummary('weekly', history, { ...goal, height: 180 }, NOW);
  expect(week).toMatchObject({ averageWeight: 96.5, averageChange: -1, recordCount: 2 });
});

test('3 kg in 30 days leave 70 days for 7 kg', () => {
  const projection = buildProjectionSummary(weighings([90, 87], 30), { start: 90, target: 80 }, NOW);
  expect(projection).toMatchObject({ days: 30, kgPerWeek: 0.7, expectedAt: expect.closeTo(NOW + 70 * DAY_MS, -2) });
});

test('who lost weight and now wants to gain is judged by what was gained since', () => {
  const [history, goal] = [weighings([60, 52, 53, 54], 14), { start: 52, target: 62 }];
  expect(buildProjectionSummary(history, goal, NOW)).toMatchObject({ kind: 'onTheWay', days: 28, kgPerWeek: 0.5 });
  const year = buildPeriodStatsSummary('yearly', history, { ...goal, height: 170 }, NOW);
  expect(year).toMatchObject({ averageChange: -6, comment: 'OnTrack', tone: 'positive' });
});

test('a date that has passed is not promised', () => {
  const projectionAfter = (days: number) =>
    buildProjectionSummary(weighings([90, 89], 7), { start: 90, target: 88 }, NOW + days * DAY_MS).kind;
  expect([projectionAfter(6), projectionAfter(8)]).toEqual(['onTheWay', 'needHistory']);
});

test('a period goes by days and includes the one seven days ago', () => {
  const weekOf = (weights: number[], now = NOW, target = 75) =>
    buildPeriodStatsSummary('weekly', weighings(weights, 3.5), { height: 175, start: 82, target }, now);
  expect(weekOf([80, 79.6, 79.2])).toMatchObject({
    averageWeight: 79.6,
    averageBmi: 26,
    averageChange: -0.8,
    tone: 'positive',
  });
  const nextDay = weekOf([80, 79.6, 79.2], NOW + DAY_MS);
  expect([weekOf([80, 79.6, 79.2], NOW + MINUTE * DAY_MS).recordCount, nextDay.recordCount]).toEqual([3, 2]);
  expect([weekOf([80]).averageChange, weekOf([80, 80]).averageChange]).toEqual([null, 0]);
  const comments = [[], [80], [80, 80.1], [80, 80.2]].map((weights) => weekOf(weights).comment);
  expect(comments).toEqual(['NoRecords', 'NeedMoreData', 'Balanced', 'OffTrack']);
  expect(weekOf([80, 79.2], NOW, 0)).toMatchObject({ tone: 'neutral', comment: null }); // no goal to come closer to
});

test('the chart, the wheels and the profile', () => {
  expect(buildChartPoints(weighings([80, 79.5, 79])).map(({ x, y }) => `${x},${y}`)).toEqual([
    '0,8',
    '150,70',
    '300,132',
  ]);
  expect(['72,46', '72.96', '-3'].map((text) => Object.values(parseWeightParts(text)))).toEqual([
    [72, 5],
    [73, 0],
    [0, 0],
  ]);
  expect([175.5, 0, 260].map((cm) => nearestIndex(createNumberOptions(120, 230), cm))).toEqual([56, 0, 110]);
  expect(hydrateProfileFallback(normalizeState({ currentWeight: '80' }), { kilo: 72, boy: 175 })).toMatchObject({
    heightCm: '175',
    currentWeight: '80',
    startWeight: '80',
    targetWeight: '',
  });
});

test.each([
  { start: '60', target: '70', current: '63', verdict: { standing: 'onTheWay', isStepTowardsGoal: true } },
  { start: '60', target: '70', current: '59', verdict: { standing: 'away', isStepTowardsGoal: false } },
  { start: '65', target: '61', current: '61', verdict: { standing: 'reached', isStepTowardsGoal: true } },
  { start: '65', target: '60', current: '61', days: 0, verdict: { standing: 'onTheWay', isStepTowardsGoal: false } },
  { start: '65', target: '50', current: '50', verdict: { standing: 'onTheWay', isStepTowardsGoal: false } }, // too thin
  { start: '50', target: '48', current: '52', verdict: { standing: 'onTheWay', isStepTowardsGoal: false } },
  { start: '95', target: '45', current: '61', verdict: { standing: 'onTheWay', isStepTowardsGoal: false } },
  { start: '65', target: '', current: '61', verdict: null },
])('$current after 62, from $start to $target', async ({ start, target, current, days = 1, verdict }) => {
  vi.setSystemTime(NOW + days * DAY_MS);
  phone.store = memoryStore();
  const state = { heightCm: '170', currentWeight: current, startWeight: start, targetWeight: target };
  expect(await saveMeasurement('0', { ...state, history: weighings([62]) })).toEqual(verdict);
});

test.each([
  { from: '80', to: '78.5', target: '70', isPraised: false },
  { from: '80', to: '79', target: '70', isPraised: true },
  { from: '60', to: '62', target: '70', isPraised: true }, // gained
])('from $from to $to in a week is praised: $isPraised', async ({ from, to, target, isPraised }) => {
  phone.store = memoryStore();
  vi.setSystemTime(NOW - 7 * DAY_MS);
  await saveMeasurement('0', normalizeState({ heightCm: '175', currentWeight: from, targetWeight: target }));
  vi.setSystemTime(NOW);
  const verdict = await saveMeasurement('0', { ...(await getCachedBodyMetrics('0')), currentWeight: to });
  expect(verdict?.isStepTowardsGoal).toBe(isPraised);
});

test.each([
  { why: 'a first weighing', stored: '70', last: [], picked: { currentWeight: '85', targetWeight: '80' }, start: '85' },
  { why: 'a target on the way there', stored: '70', last: [85], picked: { targetWeight: '80' }, start: '85' },
  { why: 'a target after too much was lost', stored: '90', last: [75], picked: { targetWeight: '78' }, start: '75' },
  {
    why: 'a correction',
    stored: '106',
    last: [106],
    today: getBusinessDayKey(NOW),
    picked: { currentWeight: '96' },
    start: '96',
  },
  {
    why: 'a target above the start, after one below',
    stored: '90',
    last: [78],
    picked: { targetWeight: '92' },
    start: '78',
  },
  { why: 'not a target further on', stored: '90', last: [85], picked: { targetWeight: '80' }, start: '90' },
  { why: 'not a target that is reached', stored: '90', last: [82], picked: { currentWeight: '79' }, start: '90' },
  { why: 'not a start that was picked', stored: '70', last: [], picked: { startWeight: '88' }, start: '88' },
])('the goal starts at the present weight with $why', ({ stored, last, today, picked, start }) => {
  const currentWeight = last.length > 0 ? String(last.at(-1)) : '70';
  const state = normalizeState({ startWeight: stored, currentWeight, targetWeight: '80.5', history: weighings(last) });
  expect(withPicked(state, picked, today)).toMatchObject({ startWeight: start });
});

test('the start weight is reset to a known current weight only', async () => {
  phone.store = memoryStore();
  const user = { id: '0' } as Parameters<typeof readBodyMetrics>[0];
  expect(await resetStart('0', normalizeState({ startWeight: '84' }))).toBe(false);
  expect(await resetStart('0', normalizeState({ currentWeight: '78', startWeight: '84' }))).toBe(true);
  expect(await readBodyMetrics(user)).toMatchObject({ startWeight: '78', history: [{ weight: 78 }] });
});

test.each([
  { startWeight: '95', currentWeight: '79', targetWeight: '80', target: '79', why: 'a reached target moves along' },
  { startWeight: '49', currentWeight: '59', targetWeight: '58', target: '59', why: 'also one above the start' },
  { startWeight: '95', currentWeight: '85', targetWeight: '80', target: '80', why: 'one that lies ahead stays' },
  {
    startWeight: '60',
    currentWeight: '52',
    targetWeight: '56',
    target: '56',
    why: 'who is too thin can go back to it',
  },
])('when the start weight is reset, $why', async ({ target, why: _, ...figures }) => {
  phone.store = memoryStore();
  await resetStart('0', normalizeState({ ...figures, heightCm: '178' }));
  expect(await getCachedBodyMetrics('0')).toMatchObject({ startWeight: figures.currentWeight, targetWeight: target });
});
