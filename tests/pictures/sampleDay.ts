import type { Page } from 'playwright/test';
import { aYearOf } from '../../bench/year.ts';
import { expect, navigationOf, shown } from '../journey.ts';
import type { Phone } from '../phones.ts';

/** Fills a phone with made-up records: a year of walks and weights, and a day in progress. */
export async function fillSampleDay({ call }: Phone, userId: string): Promise<void> {
  const year = aYearOf(userId);
  for (const key of ['VE_WALK_HISTORY', 'VE_DAILY_ARCHIVES', `VE_BODY_METRICS:${userId}`]) {
    await call('writeJSON', key, year[key]);
  }
  await call('changeWaterGlasses', userId, 9);
  await call('saveHealthMetricSnapshot', {
    userId,
    metric: 'steps',
    value: 7420,
    unit: 'step',
    source: 'device_steps',
  });
  for (const [title, calories] of Object.entries({ Omelette: 340, 'Lentil soup': 280, 'Grilled salmon': 520 })) {
    await call('saveConsumptionEntry', { userId, kind: 'food', title, amountLabel: '1', calories, waterGlasses: 0 });
  }
  await call('shareTodayCalories', userId);
}

/** Shows the route alone and waits until it has loaded and come to rest. */
export async function showAlone(page: Page, name: string): Promise<void> {
  await (await navigationOf(page)).evaluate((navigation, name) => navigation.reset({ routes: [{ name }] }), name);
  await expect(shown(page).locator('main').first()).toBeVisible();
  await expect(page.locator('[data-loading]')).toHaveCount(0);
  await page.waitForTimeout(700); // long screens render in steps, and refresh after
  await expect(page.locator('[aria-busy="true"]')).toHaveCount(0);
}
