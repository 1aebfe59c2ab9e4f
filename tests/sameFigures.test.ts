/*
 * Records one day on one phone and expects the same figures wherever they are shown. The day is
 * written through the app's services, synced, and then read on seven screens: on the first phone,
 * on a second one that has it from the server, and on the first again without a network. The sync
 * has to come before the second phone opens.
 */
import type { Page } from 'playwright/test';
import { aNight } from '../src/core/records/sleep/testing.ts';
import { expect, openRoute, shown } from './journey.ts';
import { type Phone, test } from './phones.ts';
import { atNoon, figure, openApp, press } from './screens.ts';
import { createMember } from './servicePage.ts';

const HOME = 'AnaSayfaCanliEntegre';

/** 4,200 steps, 6 glasses, 640 kcal and 7.5 hours of sleep. */
async function liveADay({ call }: Phone, userId: string) {
  const reading = (metric: string, value: number, source: string) =>
    call('saveHealthMetricSnapshot', { userId, metric, value, unit: metric, source });
  await call('saveCalorieGoal', userId, 2000, { source: 'manual' });
  await call('changeWaterGlasses', userId, 6);
  // Together 640 kcal, which leaves 1,360 of the goal of 2,000.
  for (const [title, calories] of [['Pilav', 500] as const, ['Ayran', 140] as const]) {
    await call('saveConsumptionEntry', { userId, kind: 'food', title, amountLabel: '1', calories, waterGlasses: 0 });
  }
  await call('shareTodayCalories', userId);
  // The walk's steps are a part of the day's, and jumps are none.
  await call('saveWalkHistoryEntry', {
    id: 'walk-1',
    userId,
    tarih: new Date().toISOString(),
    adim: 4000,
    mesafe: 3,
    sure: 40,
  });
  await reading('steps', 4000, 'walk_tracking');
  // The device's count already holds the 4,000 of the walk. The screens must show 4,200, not the
  // sum of 8,200, and not the 55 of the game that is written last.
  await reading('steps', 4200, 'device_steps');
  await call('saveJumpSession', userId, 55);
  await reading('steps', 55, 'jump_game');
  // Begins ten hours ago and lasts 450 minutes, or 7.5 hours, so it is over 2.5 hours before now.
  await call('saveSleepSession', aNight(Date.now() - 10 * 3_600_000, 450, { userId }));
  await reading('heart_rate', 72, 'phone_camera');
  // 75 kg at 1.80 m gives 75 / 3.24, shown as a BMI of 23.1.
  await call('saveBodyMetricsSnapshot', userId, { heightCm: '180', currentWeight: '75', targetWeight: '72' });
}

async function expectSameFigures(page: Page, glasses: number) {
  const open = async (route: string) => {
    await openRoute(page, route);
    await expect(shown(page)).toHaveAttribute('data-screen', route);
  };
  const shows = async (...texts: string[]) => {
    for (const text of texts) await expect(shown(page).getByText(text, { exact: true }).first()).toBeVisible();
  };
  const figuresAre = async (values: Record<string, string>) => {
    for (const [label, value] of Object.entries(values)) {
      // An icon or a word may stand before the value, but no digit: 14,200 does not pass for
      // 4,200.
      await expect(figure(page, label)).toHaveText(new RegExp(`^\\D*${value}$`));
    }
  };

  await open(HOME);
  await expect(shown(page).locator('dl').first().locator('dd')).toHaveText([`💧${glasses}`, '👟4,200', '🔥640']);

  await open('ProfilVelmoraScore');
  await shows(`${glasses}/15 glasses`, '4,200 steps', 'Target 2,000 kcal, intake 640 kcal, deficit 1,360 kcal');
  await shows('30 minutes away from the 8-hour target');

  await open('VieEkrani');
  await shows(`Steps: 4,200 • Sleep: 7.5 hours • Water: ${glasses} glasses • Heart: 72 bpm • BMI: 23.1`);

  await open('ProfilBolumDetayi');
  await figuresAre({ Water: `${glasses}`, Steps: '4,200', Sleep: '7.5', Calories: '640', 'Heart rate': '72 bpm' });

  await open('ProfilDetaylari');
  const details = { 'Water Tracking': `${glasses}`, Steps: '4,200', Sleep: '7.5 h', 'Daily Calories': '640 kcal' };
  for (const [name, value] of Object.entries(details)) {
    const label = shown(page).getByRole('heading', { name, exact: true, level: 3 });
    await expect(label.locator('+ p')).toHaveText(value);
  }

  await open('AnaSayfaPaylas');
  await shows(`${glasses}/15 glasses`, '4,200/10,000', '7.5 hours', '640/2,000 kcal');

  // The week holds this one day. Calories are ranked by their distance from its target.
  await open('Leaderboard');
  await shows(`${glasses} glasses`, '4,200 steps', '7.5 h avg.', '1,360 kcal off');
}

test('every screen shows the same steps, water, calories and sleep, online and offline', async ({
  openPhone,
  server,
}) => {
  test.slow(); // seven screens, three times
  const member = await createMember(server.db);
  const first = await openPhone(member, atNoon);
  await liveADay(first, member.id);
  await first.call('syncPendingIfConfigured');
  const page = await openApp(first, HOME);
  await test.step('online', () => expectSameFigures(page, 6));

  const second = await openApp(await openPhone(member, atNoon), HOME);
  await test.step('on a second phone', () => expectSameFigures(second, 6));

  // The app is opened anew after the network is cut, so the service worker must be ready by then
  // to serve it. The registration itself is not returned, as only plain data leaves the page.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  await first.context.setOffline(true);
  await server.stop();
  await openApp(first, 'SuTakipAnimasyon');
  await press(page, 'Add water');
  // One glass more than before, added offline. The other figures must stay as they were.
  await test.step('offline, after another glass', () => expectSameFigures(page, 7));
});
