import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { keyInTest } from '../../../phone/testing.ts';
import { getDailyArchives } from '../daily/dailyArchives.ts';
import { getDailyWellnessSummaryCache } from '../daily/dailySummary.ts';
import {
  buildCalorieBank,
  type CalorieBankDay,
  getCalorieBank,
  saveCalorieBank,
  syncCalorieBank,
} from './calorieBank.ts';

const WEDNESDAY = new Date(2026, 2, 25, 12);
const SATURDAY = new Date(2026, 2, 28, 12);

const aDay = (day: number, savedCalories: number): CalorieBankDay => ({
  dayKey: `2026-03-${day}`,
  label: '',
  savedCalories,
  target: 2000,
  consumed: 2000 - savedCalories,
  closedAt: '',
});
const aBank = (...history: CalorieBankDay[]) => ({ ...buildCalorieBank(2000, 2000, WEDNESDAY), history });

beforeEach(() => {
  vi.stubEnv('TZ', 'Europe/Istanbul');
  vi.useFakeTimers({ now: WEDNESDAY, toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

describe('the rules', () => {
  test.each([
    { target: 2000, eaten: 0, at: WEDNESDAY, saved: 2000, bonus: 1000, reward: 0, why: 'half of it counts as points' },
    { target: 2000, eaten: 0, at: SATURDAY, saved: 2000, bonus: 1000, reward: 2000, why: 'all of it at the weekend' },
    { target: 1800, eaten: 2100, at: WEDNESDAY, saved: 0, bonus: 0, reward: 0, why: 'nobody saves by overeating' },
  ])('a first day of $eaten of $target kcal saves $saved: $why', ({ target, eaten, at, saved, bonus, reward }) => {
    const bank = buildCalorieBank(target, eaten, at);
    expect(bank).toMatchObject({ savedCalories: saved, scoreBonus: bonus, weekendRewardCalories: reward });
    expect(bank.history).toHaveLength(saved > 0 ? 1 : 0);
  });

  test.each([
    { eaten: 1500, today: 500, sum: 800, delta: 150, why: 'today’s entry is replaced, not added' },
    { eaten: 1900, today: 100, sum: 400, delta: 0, why: 'points once given are not taken back' },
    { eaten: 2100, today: undefined, sum: 300, delta: 0, why: 'today leaves the history' },
  ])('after $eaten kcal the days have saved $sum: $why', ({ eaten, today, sum, delta }) => {
    const { bank, scoreDelta } = syncCalorieBank(aBank(aDay(25, 200), aDay(24, 300)), 2000, eaten);
    expect(bank).toMatchObject({ savedCalories: sum, consumedToday: eaten });
    expect(bank.history.find((day) => day.dayKey === '2026-03-25')?.savedCalories).toBe(today);
    expect(scoreDelta).toBe(delta);
  });

  test('the seven latest days count', () => {
    const week = [19, 18, 24, 23, 22, 21, 20].map((day) => aDay(day, 100));
    const { bank } = syncCalorieBank(aBank(...week), 2000, 1900);
    expect(bank.history.map((day) => day.dayKey.slice(8))).toEqual(['25', '24', '23', '22', '21', '20', '19']);
    expect(bank.history[0]?.label).toMatch(/25.*03.*Çar/);
  });
});

describe('the stored bank', () => {
  const eat = async (kcal: number) => saveCalorieBank(syncCalorieBank(await getCalorieBank(), 2000, kcal).bank);
  const summary = () => getDailyWellnessSummaryCache('0');

  test('closes its day at the first look after midnight, once', async () => {
    await eat(1500);
    expect(await summary()).toMatchObject({ calories: 1500, calorieTarget: 2000 });
    vi.setSystemTime(new Date(2026, 2, 26, 0, 0, 1));
    await Promise.all([getCalorieBank(), getCalorieBank()]);
    expect(await getCalorieBank()).toMatchObject({
      dailyTarget: 2000,
      consumedToday: 0,
      todaySavedCalories: 0,
      savedCalories: 500,
    });
    const closed = { userId: 'global', dayKey: '2026-03-25', calorieBank: { consumedToday: 1500 } };
    expect(await getDailyArchives()).toMatchObject([closed]);
  });

  test('keeps what was eaten just before midnight out of the new day', async () => {
    vi.setSystemTime(new Date(2026, 2, 25, 23, 59, 59));
    const { bank } = syncCalorieBank(await getCalorieBank(), 2000, 1800);
    vi.setSystemTime(new Date(2026, 2, 26, 0, 0, 1));
    expect(await saveCalorieBank(bank)).toMatchObject({ consumedToday: 0, savedCalories: 200 });
    expect(await summary()).toMatchObject({ dayKey: '2026-03-26', calories: 0 });
    expect(await getDailyArchives()).toMatchObject([{ dayKey: '2026-03-25', calorieBank: { consumedToday: 1800 } }]);
  });

  test('starts afresh when it cannot be read', async () => {
    await phone.store.set(keyInTest('VE_CALORIE_BANK'), '{"dailyTarget": 18');
    expect(await getCalorieBank()).toMatchObject({ dailyTarget: 2000, consumedToday: 0 });
  });
});
