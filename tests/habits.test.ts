import type { Page } from 'playwright/test';
import { befriend } from '../server/friends/friendships.ts';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, startDemo } from './journey.ts';
import { test } from './phones.ts';
import { figure, openApp, press } from './screens.ts';
import { createMember } from './servicePage.ts';

const evening = (time: string) => new Date(`2026-05-04T${time}+03:00`);
const ranking = (page: Page) => shown(page).getByRole('list', { name: "Today's ranking" }).getByRole('listitem');

async function race(page: Page, glasses: number) {
  await press(page, /^(Start|Play again)$/);
  await shown(page)
    .getByRole('button', { name: 'Add water', disabled: false })
    .evaluate((button: HTMLElement, taps) => {
      for (let i = 0; i < taps; i += 1) button.click();
    }, glasses);
  await expect(figure(page, 'This round')).toHaveText(String(glasses));
}

test('two friends race and see each other; the last minute saves the running round and rewards', async ({
  openPhone,
  server,
}) => {
  test.slow();
  const [ada, bora] = [await createMember(server.db, 'Ada'), await createMember(server.db, 'Bora')];
  await befriend(server.db, ada.id, bora.id);
  const first = await openApp(await openPhone(ada, {}, evening('23:30')), 'SuYarisi');
  await race(first, 7);
  await first.context().setOffline(true);
  await first.clock.fastForward(60_000);
  await expect(shown(first).getByText('Round over. Glasses saved: 7. Waiting to be sent.')).toBeVisible();
  await first.context().setOffline(false);
  await expect(shown(first).getByText(/Synchronised/)).toBeVisible();

  const second = await openApp(await openPhone(bora, {}, evening('23:40')), 'SuYarisi');
  await expect(ranking(second)).toHaveText([/Ada.*Glasses: 7/, /You/]);
  await second.clock.setFixedTime(evening('23:58:01'));
  await race(second, 9);
  await second.clock.setFixedTime(evening('23:59:00'));
  await expect(shown(second).getByText(/earned you 60 points/)).toBeVisible();
  await expect(shown(second).getByRole('button', { name: 'Locked for today' })).toBeDisabled();
  expect(await findBarriers(second)).toEqual([]);

  await press(first, 'Refresh');
  await expect(ranking(first)).toHaveText([/Bora.*Glasses: 9/, /You.*Glasses: 7/]);

  // Midnight UTC in mid-round: the round counts for the day on which it began.
  await first.clock.setFixedTime('2026-05-04T23:59:01Z');
  await race(first, 12);
  await first.clock.setFixedTime('2026-05-05T00:00:00Z');
  await expect(figure(first, 'Best minute')).toHaveText('0');
  const stored = () =>
    server.db.selectFrom('records').select('key').where('data', 'like', '%"totalGlasses":19%').execute();
  await expect.poll(stored).toEqual([{ key: '2026-05-04' }]);
});

test('a breathing session keeps its pace and is saved once; a paused one is not', async ({ page }) => {
  await page.clock.install({ time: evening('20:00') });
  await startDemo(page);
  await openRoute(page, 'NefesEkrani');
  await press(page, '4-4-4-4');
  expect(await findBarriers(page)).toEqual([]);
  await page.clock.pauseAt(evening('20:10'));
  const expectAt = async (phase: string, seconds: number, cycle: string) => {
    await expect(figure(page, 'Seconds')).toHaveText(String(seconds));
    await expect(figure(page, 'Cycle')).toHaveText(cycle);
    await expect(shown(page).getByRole('heading', { name: phase })).toBeVisible();
  };
  await press(page, 'Start');
  await page.clock.runFor(41_500);
  await expectAt('Breathe out', 3, '3/5');
  await press(page, 'Pause');
  await page.clock.runFor(60_000);
  await expectAt('Breathe out', 3, '3/5');

  await press(page, 'Start');
  await page.clock.runFor(79_500);
  await expectAt('Hold', 1, '5/5');
  await expect(figure(page, 'Completed days')).toHaveText('0');
  await page.clock.runFor(90_000);
  await page.clock.resume();
  await expectAt('Well done', 0, '5/5');
  await expect(shown(page).getByRole('listitem').last()).toHaveText('May 41×');
  await press(page, 'Yes, remind me');
  await expect(shown(page).getByText('The breathing reminder is on')).toBeVisible();
});

test('moods picked offline reach the second phone under their own day', async ({ openPhone, server }) => {
  test.slow(); // two phones
  const member = await createMember(server.db);
  const page = await openApp(await openPhone(member, {}, evening('20:00')), 'RuhHaliEkrani');
  const mood = (on: Page, name: string) => shown(on).getByRole('checkbox', { name });
  const save = async (...names: string[]) => {
    for (const name of names) await mood(page, name).check();
    await press(page, 'Save');
    await expect(page.getByRole('alertdialog')).toContainText(`saved as ${names.join(', ')}.`);
    await page.getByRole('alertdialog').getByRole('button').click();
    // Save is disabled again. A screen reader stays near it, where the focus is.
    await expect(shown(page).getByRole('heading').and(page.locator(':focus'))).toBeVisible();
  };
  await expect(shown(page).getByRole('button', { name: 'Save' })).toBeDisabled();
  await page.route('**/endpoints/**', (route) => route.abort());
  await save('Cheerful', 'Great');
  await mood(page, 'Stressed').check(); // and not saved before midnight
  await page.clock.fastForward('10:00:00');
  await expect(mood(page, 'Great')).not.toBeChecked();
  await save('Tired');
  expect(await findBarriers(page)).toEqual([]);
  await page.unrouteAll();
  await page.evaluate(() => dispatchEvent(new Event('online')));

  const second = await openApp(await openPhone(member, {}, new Date('2026-05-05T12:00Z')), 'RuhHaliEkrani');
  await expect(shown(second).getByRole('list', { name: "This Month's Mood" }).getByRole('listitem')).toHaveText([
    '42😊',
    '51😔',
  ]);
  await expect(mood(second, 'Tired')).toBeChecked();
});
