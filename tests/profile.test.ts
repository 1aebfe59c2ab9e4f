import { readFile } from 'node:fs/promises';
import { HUB_SECTIONS } from '../src/profile/hub/hubCards.ts';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, startDemo } from './journey.ts';
import { test } from './phones.ts';
import { atNoon, dismiss, figure, onScreen, openApp, press } from './screens.ts';
import { createMember } from './servicePage.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

test('every card of the hub opens its screen, and the header opens the details and shows the name as it was typed', async ({
  page,
}) => {
  test.slow(); // it opens every screen
  await startDemo(page);
  await openRoute(page, 'Profil');
  const cards = shown(page).getByRole('listitem').getByRole('button');
  const targets = Object.values(HUB_SECTIONS).flat();
  await expect(cards).toHaveCount(targets.length);
  expect(await findBarriers(page)).toEqual([]);

  for (const [index, { to }] of targets.entries()) {
    // A screen may have opened a dialog, such as that of a refused permission.
    await cards.nth(index).dispatchEvent('click');
    await onScreen(page, to.route);
    await expect(shown(page).getByRole('heading', { level: 1 }).first()).toBeAttached();
    if (['ProfilBolumDetayi', 'KurumsalYasal'].includes(to.route)) expect(await findBarriers(page)).toEqual([]);
    await openRoute(page, 'Profil');
    await expect(cards).toHaveCount(targets.length);
  }

  await page.reload();
  await startDemo(page);
  await openRoute(page, 'Profil');
  await shown(page).getByRole('heading', { name: 'Demo User' }).click({ force: true }); // the button lies over it
  await onScreen(page, 'ProfilDetaylari');

  await openRoute(page, 'Hesabim');
  await shown(page).getByLabel('Username').fill('Su');
  await press(page, 'Save username');
  await dismiss(page, 'Your username was updated.');
  await openRoute(page, 'Profil');
  await expect(shown(page).getByRole('heading', { name: 'Su', exact: true })).toBeVisible();
});

test('a story reaches the inbox and a rating the server, and logout asks first', async ({ openPhone, server }) => {
  const page = await openApp(await openPhone(await createMember(server.db), atNoon), 'Profil');
  const openCard = async (name: RegExp) => {
    await openRoute(page, 'Profil');
    await press(page, name);
  };
  const stored = async () => JSON.stringify(await server.db.selectFrom('records').selectAll().execute());

  await openCard(/^Write And Share/);
  await shown(page).getByRole('textbox').first().fill('Six weeks');
  await shown(page).getByLabel('Your story').fill('A walk every day.');
  await shown(page).locator('[type=submit]').click();
  await dismiss(page, 'story');
  await expect.poll(stored).toContain('Six weeks baslikli basari hikayesini paylasti');
  await openCard(/^Reactions To My Posts/);
  await expect(shown(page).getByRole('article').first()).toContainText('Six weeks');

  await openCard(/^Rate Velmora/);
  await press(page, '3 / 5');
  await press(page, 'Save Rating');
  await dismiss(page, 'You rated the app 3 stars.');
  await expect.poll(stored).toMatch(/rating\\*":3/);

  const answer = (name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();
  await openCard(/^Log Out$/);
  await answer('Cancel');
  await press(page, 'Log Out');
  await answer('Log Out');
  await onScreen(page, 'IlkEkran');
});

test('the score card is shared as a picture, and the recovery index shows stored days', async ({
  openPhone,
  server,
}) => {
  const member = await createMember(server.db);
  const phone = await openPhone(member, atNoon);
  const save = (metric: string, value: number, daysAgo: number, source?: string) => {
    const recordedAt = new Date(Date.now() - daysAgo * 86_400_000).toISOString();
    return phone.call('saveHealthMetricSnapshot', {
      userId: member.id,
      metric,
      value,
      unit: metric,
      source,
      recordedAt,
    });
  };
  await save('score', 100, 2, 'daily_task');
  await save('score', -30, 2, 'velmora_score_card');
  await save('steps', 9000, 2);
  await save('steps', 5000, 0);
  const page = await openApp(phone, 'ProfilVelmoraScore');

  // 50 for the steps. Today's saved total does not count a second time, and the earlier one goes before the points earned.
  await expect(figure(page, 'Today')).toHaveText('50');
  await expect
    .poll(() =>
      server.db
        .selectFrom('readings')
        .select('value')
        .where('source', '=', 'velmora_score_card')
        .orderBy('day')
        .execute(),
    )
    .toEqual([{ value: -30 }, { value: 50 }]);
  await expect(figure(page, 'Total')).toHaveText('20');
  await expect(shown(page).getByRole('button', { name: 'Refresh data' })).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);

  await press(page, 'Share score card');
  await expect(page.getByRole('dialog')).toContainText('Steps: 5,000 steps (+50)');
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Save the picture' }).click();
  const png = await readFile(await (await download).path());
  expect(png.readUInt32BE(16)).toBe(380 * 3); // the width in the PNG header
  expect(png.length).toBeGreaterThan(100_000); // an empty picture of this size has a fraction of that

  await openRoute(page, 'VieEkrani');
  await expect(shown(page).getByText('31 Low')).toBeVisible();
  await expect(figure(page, 'Avg. steps')).toHaveText('7,000');
  expect(await findBarriers(page)).toEqual([]);
});
