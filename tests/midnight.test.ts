import { dayFigures } from '../server/figures/dayFigures.ts';
import type { DayKey } from '../src/shared/days.ts';
import { expect, shown } from './journey.ts';
import { type Phone, test } from './phones.ts';
import { createMember, type Member } from './servicePage.ts';

const MINUTE = 60_000;

/** The day's figures as rooms save them. */
async function live({ call }: Phone, { id }: Member, day: { kcal: number; steps: number; glasses: number }) {
  const meal = { userId: id, kind: 'food' as const, title: 'Pilav', amountLabel: '1', waterGlasses: 0 };
  await call('saveConsumptionEntry', { ...meal, calories: day.kcal });
  await call('shareTodayCalories', id);
  const steps = { userId: id, metric: 'steps', unit: 'step', source: 'device_steps' };
  await call('saveHealthMetricSnapshot', { ...steps, value: day.steps });
  await call('changeWaterGlasses', id, day.glasses);
}

const night = { zone: 'Europe/Istanbul', midnight: '2026-03-25T21:00:00.000Z', days: ['2026-03-25', '2026-03-26'] };

for (const { why, zone, midnight, days, isClosed, isOffline } of [
  { why: 'while the app is open', ...night },
  { why: 'while the app is closed', ...night, isClosed: true },
  { why: 'while the phone has no network', ...night, isOffline: true },
  {
    why: 'after a day of 23 hours',
    zone: 'Europe/Berlin',
    midnight: '2026-03-29T22:00:00.000Z',
    days: ['2026-03-29', '2026-03-30'],
  },
  {
    why: 'after a day of 25 hours',
    zone: 'Europe/Berlin',
    midnight: '2026-10-25T23:00:00.000Z',
    days: ['2026-10-25', '2026-10-26'],
    isOffline: true,
  },
] as { why: string; zone: string; midnight: string; days: [DayKey, DayKey]; isClosed?: true; isOffline?: true }[]) {
  test(`midnight ${why}: each figure lands on its day, on the phone and on the server`, async ({
    server,
    openPhone,
  }) => {
    const member = await createMember(server.db);
    const phone = await openPhone(member, { timezoneId: zone }, new Date(Date.parse(midnight) - 2 * MINUTE));
    await phone.context.setOffline(isOffline === true);
    await live(phone, member, { kcal: 800, steps: 7000, glasses: 6 });
    if (isClosed) await phone.page.close();
    await phone.context.clock.fastForward(3 * MINUTE);
    if (isClosed) await phone.reopen();
    expect(await phone.call('readDayFigures', member.id)).toEqual({ calories: 0, steps: 0, water: 0 });
    await live(phone, member, { kcal: 90, steps: 10, glasses: 1 });
    await phone.context.setOffline(false);
    await phone.call('syncPendingIfConfigured');

    expect(await phone.call('readDayFigures', member.id)).toEqual({ calories: 90, steps: 10, water: 1 });
    for (const [metric, figures] of [
      ['calories', [800, 90]],
      ['steps', [7000, 10]],
      ['water', [6, 1]],
    ] as const) {
      const local = await phone.call('getLocalDailyMetricTrend', member.id, metric, 2);
      expect(local.map(({ dayKey, value }) => [dayKey, value])).toEqual(days.map((day, i) => [day, figures[i]]));
      const stored = await dayFigures(server.db, metric, { owner: member.id, from: days[0], to: days[1], zone });
      expect(Object.fromEntries(stored)).toEqual({ [days[0]]: figures[0], [days[1]]: figures[1] });
    }
  });
}

test('the home screen left open begins the new day by itself', async ({ server, openPhone }) => {
  const member = await createMember(server.db);
  const phone = await openPhone(member, {}, new Date(Date.parse(night.midnight) - 2 * MINUTE));
  await live(phone, member, { kcal: 800, steps: 7000, glasses: 6 });
  await phone.page.goto(server.url);
  const figures = shown(phone.page).getByRole('definition');
  await expect(figures).toHaveText(['💧6', '👟7,000', '🔥800']);
  await phone.context.clock.fastForward(3 * MINUTE);
  await expect(figures).toHaveText(['💧0', '👟-', '🔥0']);
});
