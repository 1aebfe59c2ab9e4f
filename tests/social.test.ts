import type { Page } from 'playwright/test';
import { friendCodeOf } from '../server/friends/friendCodes.ts';
import { befriend, setStatus } from '../server/friends/friendships.ts';
import findBarriers from './axe.ts';
import { qrPicture, showToCamera, withFakeCamera } from './fakeCamera.ts';
import { expect, type JourneyServer, openRoute, shown, startDemo } from './journey.ts';
import { type Phone, test } from './phones.ts';
import { atNoon, card, dismiss } from './screens.ts';
import { createMember } from './servicePage.ts';

test.use({ ...withFakeCamera, contextOptions: { reducedMotion: 'reduce' } });

const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name, exact: true });

async function open(page: Page, route: string) {
  await openRoute(page, route);
  await expect(shown(page)).toHaveAttribute('data-screen', route);
}

/** Leaves the page of services for the app. */
async function startApp({ page }: Phone): Promise<Page> {
  await page.goto('/');
  await expect(shown(page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
  return page;
}

/** Ends when the server has the steps: a leaderboard that is opened asks once. */
async function walk({ call }: Phone, userId: string, value: number) {
  await call('saveHealthMetricSnapshot', { userId, metric: 'steps', value, unit: 'step', source: 'device_steps' });
  await expect.poll(() => call('syncPendingIfConfigured').then(() => call('getSyncQueue'))).toEqual([]);
}

const stickingOut = (page: Page) =>
  shown(page).evaluate((screen) =>
    [...screen.querySelectorAll('main, main section')]
      .filter((box) => box.scrollWidth > box.clientWidth + 1)
      .map((box) => box.textContent),
  );

const MARKUP_NAME = `<b>Ece</b> 🎉 مرحبا ${'W'.repeat(60)}`;
const LONG_TITLE = `<img src=x> שלום ${'M'.repeat(183)}`;

test('three friends meet by QR and code, take on a challenge and are ranked', async ({ openPhone, server }) => {
  test.slow(); // three phones take turns
  const members = await Promise.all([
    createMember(server.db, 'Ayşe'),
    createMember(server.db, 'Can'),
    createMember(server.db, MARKUP_NAME),
  ]);
  const phones = await Promise.all([
    openPhone(members[0], atNoon),
    openPhone(members[1], atNoon),
    openPhone(members[2], atNoon),
  ]);
  await walk(phones[1], members[1].id, 12_000);
  const [ayse, can, ece] = await Promise.all([startApp(phones[0]), startApp(phones[1]), startApp(phones[2])]);

  await open(ayse, 'ArkadasQrEkrani');
  const code = await shown(ayse).locator('figcaption').innerText();
  expect(code).toBe(await friendCodeOf(server.db, members[0].id));
  await ayse.evaluate(() => {
    navigator.share = async (shared) => {
      document.title = String(shared?.text); // where the test can read it
    };
  });
  await button(ayse, 'Share My Code').click();
  await expect(ayse).toHaveTitle(new RegExp(`^Ayşe invites you to Velmora\\. Friend code: ${code} .*${server.url}$`));
  // The camera gets the very modules that the first phone shows.
  const modules = await shown(ayse).getByRole('img', { name: 'My QR Code' }).locator('path').getAttribute('d');
  const dark = new Set(modules?.match(/\d+ \d+/g));
  const colorAt = (x: number, y: number) =>
    dark.has(`${Math.floor(x / 14)} ${Math.floor(y / 14)}`) ? ([0, 0, 0] as const) : ([255, 255, 255] as const);
  await open(ayse, 'ChallengeOlustur');
  await expect(shown(ayse)).toContainText('You need to add at least one friend');
  showToCamera(qrPicture('https://example.com/menu/123456'));
  await open(can, 'ArkadasQrEkrani');
  await dismiss(can, 'This QR code is not a Velmora friend code.');
  await open(can, 'ArkadasKodEkrani');
  showToCamera({ width: 640, height: 480, colorAt });
  await open(can, 'ArkadasQrEkrani');
  await dismiss(can, 'Ayşe was added to your list.');
  await expect(button(can, 'Suspend: Ayşe')).toBeVisible();
  await open(can, 'ArkadasKodEkrani');

  await open(ece, 'ArkadasKodEkrani');
  await shown(ece)
    .getByLabel('Friend code')
    .fill(`${code.slice(0, 3)} - ${code.slice(3)}`);
  await phones[2].context.setOffline(true);
  await button(ece, 'Add friend with code').click();
  await dismiss(ece, 'The server could not be reached.');
  await phones[2].context.setOffline(false);
  await button(ece, 'Add friend with code').click();
  await dismiss(ece, 'Ayşe was added to your list.');
  expect(await findBarriers(ece)).toEqual([]);

  await open(ayse, 'Challenges');
  await open(ayse, 'ChallengeOlustur');
  await expect(shown(ayse).getByText('Friends to invite: 2')).toBeVisible();
  await shown(ayse).getByLabel('Challenge title').fill('Evening run');
  await button(ayse, 'Run').click();
  await button(ayse, /^Start/).click();
  await ayse.getByRole('button', { name: /^Tomorrow/ }).click();
  await ayse.getByRole('button', { name: 'Select' }).click();
  await button(ayse, /^End/).click();
  await expect(ayse.getByRole('button', { name: /^Today/ })).toBeDisabled();
  expect(await findBarriers(ayse)).toEqual([]);
  await ayse.getByRole('button', { name: 'Select' }).click();
  await button(ayse, 'Add Challenge for Friends').click();
  await dismiss(ayse, 'Challenge added');
  await open(ayse, 'Challenges');
  await button(ayse, 'Edit Title').click();
  await ayse.getByRole('dialog').getByRole('textbox').fill(LONG_TITLE);
  await ayse.getByRole('button', { name: 'Save' }).click();
  await dismiss(ayse, 'The challenge title was updated.');
  await expect
    .poll(() => server.db.selectFrom('challenges').select('title').execute())
    .toEqual([{ title: LONG_TITLE }]);

  await open(ece, 'Challenges');
  await button(ece, "I'm out").click();
  await dismiss(ece, 'not-joining');
  await open(can, 'Challenges');
  await expect(shown(can).getByRole('heading', { name: LONG_TITLE })).toBeVisible();
  await phones[1].context.setOffline(true);
  await button(can, "I'm in").click();
  await dismiss(can, 'participation status');
  await expect(button(can, "I'm out")).toBeVisible();
  await expect(button(can, 'I completed it')).toBeHidden(); // it begins tomorrow
  await phones[1].context.setOffline(false);
  const answers = () => server.db.selectFrom('challengers').select('status').orderBy('status').execute();
  await expect.poll(answers).toEqual([{ status: 'declined' }, { status: 'joined' }, { status: 'pending' }]);
  await server.db.updateTable('challenges').set({ startAt: '2020-01-01T00:00:00.000Z' }).execute();
  await button(can, 'Refresh').click();
  await button(can, 'I completed it').click();
  await dismiss(can, 'marked as completed');
  await expect.poll(answers).toEqual([{ status: 'completed' }, { status: 'declined' }, { status: 'pending' }]);
  expect(await findBarriers(can)).toEqual([]);
  expect(await stickingOut(can)).toEqual([]);

  await open(can, 'Oduller');
  await expect(shown(can).getByRole('listitem')).toContainText([
    /Step Hunter.*12,000 steps/,
    /Challenge Player.*1 completed/,
  ]);
  expect(await findBarriers(can)).toEqual([]);

  await open(ayse, 'Leaderboard');
  await expect(card(ayse, 'Weekly Overall Friends Podium').getByRole('listitem')).toHaveText([
    /Can.*7 points/,
    /You.*3 points/,
    /<b>Ece<\/b>.*0 points/,
  ]);
  await expect(card(ayse, 'Step ranking').getByRole('listitem').first()).toHaveText(/Can.*12,000 steps/);
  await expect(card(ayse, 'Jump ranking')).toContainText('No data');
  await expect(shown(ayse).getByText('There is no weekly')).toBeHidden();
  expect(await findBarriers(ayse)).toEqual([]);
  expect(await stickingOut(ayse)).toEqual([]);
});

async function twoFriends({ db }: JourneyServer) {
  const [first, second] = await Promise.all([createMember(db, 'Ayşe'), createMember(db, MARKUP_NAME)]);
  await befriend(db, first.id, second.id);
  return [first, second] as const;
}

test('an event is liked and commented on, also offline; a refusal is taken back', async ({
  openPhone,
  server,
  expectRefusal,
}) => {
  const [author, reader] = await twoFriends(server);
  const [authorPhone, readerPhone] = await Promise.all([openPhone(author, atNoon), openPhone(reader, atNoon)]);
  for (const [eventType, action] of [
    ['walk_started', 'yuruyuse basladi'],
    ['water_goal_completed', 'su hedefini tamamladi'],
  ] as const) {
    await authorPhone.call('createSocialEvent', { eventType, action, points: 12, referenceKey: eventType });
  }
  await authorPhone.call('syncPendingIfConfigured');
  const page = await startApp(readerPhone);
  await open(page, 'SosyalAkisEkrani');
  const entry = (sentence: string) => shown(page).getByRole('article').filter({ hasText: sentence });
  const react = async (sentence: string, comment: string, afterEach = async (_what: string) => {}) => {
    await entry(sentence).getByRole('button', { name: 'Send Like' }).click();
    await afterEach('Like');
    await entry(sentence).getByRole('textbox').fill(comment);
    await entry(sentence).getByRole('button', { name: 'Comment' }).click();
    await afterEach('Comment');
  };

  const comment = `<script>x</script> أحسنت ${'W'.repeat(975)}`;
  await expect(entry('started a walk')).toBeVisible();
  await readerPhone.context.setOffline(true);
  await react('started a walk', comment);
  await expect(entry('started a walk')).toContainText('1 likes • 1 comments');
  await expect(entry('started a walk').getByRole('button', { name: 'Comment' })).toHaveAttribute('aria-busy', 'false');
  await readerPhone.context.setOffline(false);
  await expect.poll(() => server.db.selectFrom('feedComments').select('comment').execute()).toEqual([{ comment }]);
  expect(await findBarriers(page)).toEqual([]);
  expect(await stickingOut(page)).toEqual([]);

  const authorPage = await startApp(authorPhone);
  await open(authorPage, 'SosyalAkisEkrani');
  await expect(shown(authorPage).getByRole('article').filter({ hasText: comment })).toContainText(
    '1 likes • 1 comments',
  );

  expectRefusal('feed_');
  await setStatus(server.db, author.id, reader.id, 'suspended');
  await react('completed the water goal', 'Bravo', (what) => dismiss(page, `${what} could not be saved.`));
  await expect(entry('completed the water goal')).toContainText('0 likes • 0 comments');
  await expect(entry('completed the water goal').getByRole('textbox')).toHaveValue('Bravo');
});

test('a deleted friend sees no figures, and comes back by the new code alone', async ({ openPhone, server }) => {
  const [ayse, ece] = await twoFriends(server);
  const [aysePhone, ecePhone] = await Promise.all([openPhone(ayse, atNoon), openPhone(ece, atNoon)]);
  await Promise.all([walk(aysePhone, ayse.id, 4321), walk(ecePhone, ece.id, 1234)]);
  const [first, second] = await Promise.all([startApp(aysePhone), startApp(ecePhone)]);
  await open(second, 'Leaderboard');
  await expect(card(second, 'Step ranking')).toContainText('4,321');
  await ecePhone.context.setOffline(true);
  await open(second, 'ArkadasQrEkrani');
  await open(second, 'Leaderboard');
  await expect(shown(second).getByText('The server could not be reached')).toBeVisible();
  await expect(card(second, 'Step ranking')).toContainText('4,321');
  await ecePhone.context.setOffline(false);

  await open(first, 'ArkadasQrEkrani');
  const code = shown(first).locator('figcaption');
  const knownToEce = await code.innerText();
  await button(first, /^Delete/).click();
  await expect(shown(first).getByText('Deleted')).toBeVisible();
  await expect(code).not.toHaveText(knownToEce);
  const newCode = await code.innerText();
  expect(await findBarriers(first)).toEqual([]);
  expect(await stickingOut(first)).toEqual([]);
  await open(first, 'Leaderboard');
  await expect(card(first, 'Step ranking').getByRole('listitem')).toHaveText([/You.*4,321/]);
  await expect
    .poll(() => server.db.selectFrom('friendLinks').select('owner').where('status', '=', 'deleted').execute())
    .toHaveLength(1);

  await open(second, 'ArkadasQrEkrani');
  await button(second, 'Activate: Ayşe').click();
  await dismiss(second, 'Ayşe has paused or ended this friendship.');
  await expect(shown(second).getByText('Deleted')).toBeVisible();
  await open(second, 'Leaderboard');
  await expect(card(second, 'Step ranking').getByRole('listitem')).toHaveText([/You.*1,234/]);

  await open(second, 'ArkadasKodEkrani');
  await shown(second).getByLabel('Friend code').fill(newCode);
  await button(second, 'Add friend with code').click();
  await dismiss(second, 'Ayşe was added to your list.');
});

test('the demo user: friends need an account, the sample world table and a shared card', async ({ page }) => {
  await page.addInitScript(() => {
    navigator.share = async (content) => void Object.assign(window, { sharedText: content?.text });
    navigator.canShare = () => true;
  });
  await startDemo(page);
  for (const route of ['ArkadasQrEkrani', 'ChallengeOlustur']) {
    await open(page, route);
    await expect(shown(page)).toContainText('Please sign in to add friends.');
    await expect(shown(page).locator('video, input')).toHaveCount(0);
  }

  await open(page, 'DunyaSaglik');
  await expect(shown(page).getByText('A sample world health table is shown.')).toBeVisible();
  await button(page, 'Show more: Water').click();
  await expect(card(page, 'Water').getByRole('listitem')).toHaveText([/4.*Italy/, /5.*Germany/, /6.*United Kingdom/]);
  await button(page, 'Japan').click();
  await button(page, 'Load the country data').click();
  await expect(card(page, 'Japan category rankings')).toContainText('Place 1');
  expect(await findBarriers(page)).toEqual([]);

  await open(page, 'SuTakipAnimasyon');
  await button(page, /^Target amount of water/).click();
  await page.getByRole('option', { name: '2 L', exact: true }).click();
  await page.getByRole('button', { name: 'Select' }).click();
  await button(page, 'Add water').click();
  await open(page, 'AnaSayfaPaylas');
  await expect(card(page, 'Water Tracking')).toContainText('1/10 glasses');
  await button(page, 'Share: Water Tracking').click();
  await expect(shown(page).getByText('Sharing completed.')).toBeVisible();
  expect(await page.evaluate('sharedText')).toContain('drank 1/10 glasses');
  expect(await findBarriers(page)).toEqual([]);
});
