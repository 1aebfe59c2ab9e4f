import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '../../core/i18n/i18n.ts';
import { saveBodyMetricsSnapshot } from '../../core/records/body/bodyMetrics.ts';
import { mergeDailyWellnessSummaryCache } from '../../core/records/daily/dailySummary.ts';
import { setUserInfo } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { hesaplaBMI } from '../../shared/bodyMassIndex.ts';
import { aNoticeBoard } from '../testing.ts';
import { type DayFigures, progressNotices } from './progressRules.ts';
import { pushKontrolEt } from './pushKontrolEt.ts';

let notices: ReturnType<typeof aNoticeBoard>;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 14) });
  phone.store = memoryStore();
  notices = aNoticeBoard();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const aDay = (day: Partial<DayFigures>): DayFigures => ({
  userId: '7',
  water: 15,
  waterTarget: 15,
  steps: 4000,
  calories: 0,
  calorieTarget: 2000,
  bmi: 0,
  isLosingAnAim: true,
  isBreathingBehind: false,
  ...day,
});

test.each([
  { day: { water: 7 }, hour: 14, told: ['push_day_water_midday_below_half'] },
  { day: { water: 8 }, hour: 14, told: [] },
  { day: { water: 0 }, hour: 13, told: [] },
  { day: { water: 6, waterTarget: 10 }, hour: 14, told: [] },
  { day: { calories: 1500, steps: 0 }, hour: 9, told: ['push_day_calorie_75_no_steps'] },
  { day: { calories: 1500, steps: 1 }, hour: 9, told: [] },
  { day: { calories: 1500, steps: 0, isLosingAnAim: false }, hour: 9, told: [] },
  { day: { isBreathingBehind: true }, hour: 9, told: ['push_day_breath_monthly_low_7'] },
  { day: { bmi: 18.4 }, hour: 9, told: ['push_last_bmi_dusuk'] },
  { day: { bmi: 18.5 }, hour: 9, told: ['push_last_bmi_normal'] },
  { day: { bmi: 25 }, hour: 9, told: ['push_last_bmi_normal'] },
  { day: { bmi: 25.1 }, hour: 9, told: ['push_last_bmi_yuksek'] },
  { day: { bmi: 25.1, isLosingAnAim: false }, hour: 9, told: [] },
])('at $hour h with $day there is to tell: $told', ({ day, hour, told }) => {
  expect(progressNotices(aDay(day), new Date(2026, 4, 4, hour)).map(({ marker }) => marker)).toEqual(told);
});

test('each notice comes once in its time, also from two checks at once, and counts only when it could be shown', async () => {
  await setUserInfo({ id: '7', email: 'ayse@mail.org', kilo: 70, boy: 175 });
  await mergeDailyWellnessSummaryCache('7', { water: 2, steps: 10 });
  const told = () => notices.shown.splice(0).map(({ message }) => message.slice(0, 9));

  notices.isAllowed = false;
  await pushKontrolEt();
  notices.isAllowed = true;
  await Promise.all([pushKontrolEt(), pushKontrolEt('7')]);
  expect(told()).toEqual(['It is pas', 'Your BMI ']);

  vi.setSystemTime(new Date(2026, 4, 4, 20));
  await pushKontrolEt();
  expect(told()).toEqual(['Your BMI ']);
  vi.setSystemTime(new Date(2026, 4, 5, 14));
  await pushKontrolEt();
  expect(told()).toEqual(['It is pas', 'Your BMI ']);
});

test('the last weighing decides about the BMI, not the weight of the sign-in', async () => {
  await setUserInfo({ id: '7', email: 'ayse@mail.org', kilo: 70, boy: 175 });
  await mergeDailyWellnessSummaryCache('7', { water: 15, steps: 10 });
  await saveBodyMetricsSnapshot('7', { heightCm: '175', currentWeight: '95' });
  expect(await pushKontrolEt()).toBe(1);
  expect(notices.shown.map(({ message }) => message)).toEqual([i18n.t('app.reminders.bmiHigh')]);
  expect(await pushKontrolEt()).toBe(0);
});

test('the calories are measured against the goal that the screens show, also one that was only recommended', async () => {
  await setUserInfo({ id: '7', email: 'ayse@mail.org' });
  await saveBodyMetricsSnapshot('7', { heightCm: '150', currentWeight: '45' }); // 1,400 kcal
  await mergeDailyWellnessSummaryCache('7', { water: 15, calories: 1100 });
  await pushKontrolEt();
  expect(notices.shown[0]?.message).toBe(i18n.t('app.reminders.caloriesNoSteps'));
});

test('steps that the phone alone knows of count as a walk', async () => {
  await mergeDailyWellnessSummaryCache('0', { water: 15, calories: 1600 });
  phone.VelmoraHealthConnect = { readTodaySteps: async () => 900 };
  await pushKontrolEt();
  phone.VelmoraHealthConnect = undefined;
  expect(notices.shown).toEqual([]);
});

test.each([
  [70, 175, '22.9'],
  ['70', '175', '22.9'],
  [50, 180, '15.4'],
  [70, 0, 0],
  [null, 175, 0],
  [70, '', 0],
  [70, '0', 0],
])('%s kg at %s cm: %s', (kilo, boy, bmi) => {
  expect(hesaplaBMI(kilo, boy)).toBe(bmi);
});
