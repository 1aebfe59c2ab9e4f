import type { Page } from 'playwright/test';
import en from '../src/locales/en.json' with { type: 'json' };
import findBarriers from './axe.ts';
import { expect, openRoute, shown, stackOf, startDemo } from './journey.ts';
import { test } from './phones.ts';
import { button, confirm, counter, doubleTap, failNextAward, ledger, text } from './playing.ts';
import { createMember } from './servicePage.ts';

test.slow();

/** Answers the question on the screen and returns the points that this earns. */
async function answer(page: Page, number: number, choice: 'right' | 'wrong1'): Promise<number> {
  await expect(text(page, `Question ${number} / 20`)).toBeVisible();
  const prompt = await shown(page).getByRole('heading').textContent();
  const name = Object.values(en.app.quiz).find((one) => one.prompt === prompt)?.[choice];
  await shown(page).getByRole('radio', { name, exact: true }).press('Space');
  return choice === 'right' ? Number((await text(page, 'is worth').textContent())?.match(/\d+/)) : 0;
}

test('a quiz taken offline pays once after a failed save, and a second phone counts it', async ({
  openPhone,
  server,
}) => {
  const member = await createMember(server.db);
  const open = async () => {
    const phone = await openPhone(member, { reducedMotion: 'reduce' });
    await phone.page.goto(server.url);
    await expect(shown(phone.page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
    await phone.page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
    await phone.page.reload(); // now served by the service worker
    await expect(shown(phone.page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
    await openRoute(phone.page, 'SaglikliGidaQuizAna');
    return phone;
  };
  const { page, context } = await open();
  await expect(counter(page, 'Completed quizzes')).toHaveText('0');
  expect(await findBarriers(page)).toEqual([]);
  await context.setOffline(true);
  await button(page, 'Start Quiz').click();
  await button(page, 'Next Question').click();
  await confirm(page, 'Choose an answer');
  await answer(page, 1, 'wrong1');
  expect(await findBarriers(page)).toEqual([]);
  await button(page, 'Next Question').click();
  await button(page, 'Previous').click();
  await expect(shown(page).getByRole('radio', { checked: true })).toHaveCount(1);

  let points = 0;
  for (let number = 1; number <= 20; number += 1) {
    points += await answer(page, number, number <= 17 ? 'right' : 'wrong1');
    if (number < 20) await button(page, 'Next Question').press('Enter');
  }
  await failNextAward(page);
  await button(page, 'Finish').click();
  await confirm(page, 'Result could not be saved');
  expect(await ledger(page, member.id)).toBe(0);
  await doubleTap(page, 'Finish');
  await expect(counter(page, 'Success rate')).toHaveText('85%');
  await expect(text(page, 'Excellent!')).toBeVisible();
  expect((await stackOf(page)).map(({ name }) => name)).not.toContain('SaglikliGidaQuizSorular');
  expect(await findBarriers(page)).toEqual([]);

  await context.setOffline(false);
  await page.reload();
  await expect(shown(page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
  await openRoute(page, 'SaglikliGidaQuizGecmisi');
  await expect(button(page, 'Quiz #1')).toContainText(`17 correct • 3 wrong • ${points} points`);
  expect(await findBarriers(page)).toEqual([]);
  await button(page, 'Quiz #1').click();
  await expect(counter(page, 'Correct')).toHaveText('17');
  expect(await ledger(page, member.id)).toBe(points);

  const stored = () => server.db.selectFrom('records').select('key').where('family', '=', 'quiz_session').execute();
  await expect.poll(stored).toHaveLength(1);
  const second = await open();
  await expect(counter(second.page, 'Course points')).toHaveText(String(points));
});

test('a daily task pays once a day, and opens again after midnight', async ({ page }) => {
  await page.clock.install({ time: new Date(2026, 2, 25, 12) });
  await startDemo(page);
  await openRoute(page, 'GunlukGorevler');
  const complete = shown(page).locator('section', { hasText: 'Drink 10 glasses' }).getByRole('button');
  await failNextAward(page);
  await complete.click();
  await expect(page.getByRole('alertdialog')).toContainText('The task could not be completed.');
  await confirm(page, 'Velmora');
  await complete.evaluate((element: HTMLElement) => [element.click(), element.click()]);
  await expect(page.getByRole('alertdialog')).toContainText('You earned +25');
  await confirm(page, 'Velmora');
  await expect(text(page, '1/2 tasks completed')).toBeVisible();
  await expect(complete).toBeDisabled();
  expect(await findBarriers(page)).toEqual([]);
  expect(await ledger(page)).toBe(25);

  await page.clock.fastForward('24:00:00');
  await expect(complete).toBeEnabled();
});
