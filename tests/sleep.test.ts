import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright/test';
import { aNight } from '../src/core/records/sleep/testing.ts';
import { aHealthNight } from '../src/sleep/analysis/testing.ts';
import { aSound } from '../src/sleep/recording/testing.ts';
import findBarriers from './axe.ts';
import { findChromium } from './findChromium.ts';
import { expect, openRoute, shown, startDemo } from './journey.ts';
import { test } from './phones.ts';
import { createMember } from './servicePage.ts';

/** Mono, 16 kHz, 16 bits. */
function toWav(samples: Int16Array): Buffer {
  const header = Buffer.from('RIFF....WAVEfmt ....................data....');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  for (const [i, field] of [16, 0x1_0001, 16_000, 32_000, 0x10_0002].entries()) header.writeUInt32LE(field, 16 + 4 * i);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}

// Chromium plays this file in a loop as its microphone.
const snoring = join(tmpdir(), `velmora-snoring-${process.pid}.wav`);
test.beforeAll(() => writeFileSync(snoring, toWav(aSound(30, { everyMs: 3000 }))));
test.afterAll(() => rmSync(snoring, { force: true }));
test.use({
  permissions: ['notifications', 'screen-wake-lock', 'microphone'],
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', `--use-file-for-fake-audio-capture=${snoring}`],
  },
});

const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name, exact: true });
const darkScreen = (page: Page) => page.getByRole('dialog', { name: 'Night Recording' });
const value = (page: Page, label: string) =>
  shown(page)
    .locator('dl > div')
    .filter({ has: page.getByText(label, { exact: true }) })
    .locator('dd')
    .first();

const wakeWhenDark = (page: Page) => page.addLocatorHandler(darkScreen(page), (dark) => dark.click());

async function openFromHome(page: Page, route: string) {
  await expect(shown(page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
  await openRoute(page, route);
  await expect(shown(page)).toHaveAttribute('data-screen', route);
}

async function startNight(page: Page) {
  await openFromHome(page, 'UykuTakipEkrani');
  await expect(shown(page)).toContainText('the screen on and the phone charging');
  await button(page, 'Track My Sleep').click();
  await expect(shown(page)).toContainText('Sleep tracking started.');
}

test('snoring reaches the report; only a whole night counts in the analysis, the statistics and on a second phone', async ({
  openPhone,
  server,
}) => {
  test.slow(); // the snoring plays in real time
  const member = await createMember(server.db);
  const { page } = await openPhone(member);
  const uploads: number[] = [];
  page.on('request', (request) => uploads.push(request.postDataBuffer()?.length ?? 0));
  await page.goto(server.url);
  await startNight(page);
  await expect(darkScreen(page)).toContainText('Listening for snoring', { timeout: 60_000 });
  expect(await findBarriers(page)).toEqual([]);
  await wakeWhenDark(page);

  await button(page, 'Home').click();
  await openFromHome(page, 'UykuTakipEkrani');
  await expect(button(page, 'Track My Sleep')).toBeDisabled();
  await expect(shown(page)).toContainText(/Snore count: [1-9]/, { timeout: 150_000 });
  await button(page, 'Stop Tracking').click();
  await expect(shown(page)).toContainText('The recording was added to the analysis.');
  await expect(
    shown(page)
      .getByText(/Average 3\d.* dB • Peak 3[45]/)
      .first(),
  ).toBeVisible();
  await expect(shown(page)).toContainText('This recording does not count as a night. Needed: at least 30 minutes.');
  expect(await findBarriers(page)).toEqual([]);
  await openRoute(page, 'UykuAnalizEkrani');
  await expect(shown(page)).toContainText('Latest recordings: 1');
  await expect(value(page, 'Average sleep duration')).toHaveText('-');

  const other = await openPhone(member);
  const lastNight = new Date().setHours(0, 10, 0, 0);
  const night = { userId: member.id, snoreCount: 3, totalSnoreMinutes: 12.5 };
  await other.call('saveSleepSession', aNight(lastNight, 420, night));
  await other.call('syncPendingIfConfigured');
  await page.reload();
  await openFromHome(page, 'UykuAnalizEkrani');
  const snored = '12.5 minutes';
  await expect(value(page, 'Total snoring')).toHaveText(snored);
  await expect(value(page, 'Average sleep duration')).toHaveText('7h');
  expect(await findBarriers(page)).toEqual([]);
  await button(page, 'Weekly Detail').click();
  await expect(value(page, 'Snore')).toHaveText(snored);
  const saved = () => server.db.selectFrom('records').select('key').where('family', 'like', 'sleep%').execute();
  await expect.poll(saved).toHaveLength(3); // two recordings, one day
  expect(Math.max(...uploads)).toBeLessThan(3000); // figures, no sound

  const second = (await openPhone(member)).page;
  await second.goto(server.url);
  await openFromHome(second, 'UykuAnalizEkrani');
  await expect(value(second, 'Total snoring')).toHaveText(snored);
});

test('a microphone taken away is reported and taken up again; a closed page’s night is saved at the next opening', async ({
  page,
  context,
}) => {
  test.slow();
  await page.addInitScript(() => {
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    let stream: MediaStream;
    let isTaken = false;
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      if (isTaken) throw new DOMException('In a call', 'NotReadableError');
      stream = await open(wanted);
      return stream;
    };
    addEventListener('call', () => {
      isTaken = !isTaken;
      for (const track of stream.getTracks()) track.stop();
    });
  });
  const toggleCall = () => page.evaluate(() => dispatchEvent(new Event('call')));
  await startDemo(page);
  await wakeWhenDark(page);
  await startNight(page);
  await expect(shown(page)).toContainText(/Total sleep tracking: (0\.)?[1-9]/);
  await toggleCall();
  await expect(shown(page)).toContainText('No sound is coming from the microphone.');
  await expect(shown(page)).toContainText('Not heard:', { timeout: 60_000 });
  await toggleCall();
  await expect(shown(page)).toContainText('Sleep tracking started.');
  await page.close();

  const next = await context.newPage();
  await startDemo(next);
  await openFromHome(next, 'UykuTakipEkrani');
  await expect(shown(next)).toContainText('The interrupted night was recovered.');
  await expect(shown(next)).toContainText(/Total sleep tracking: (0\.)?[1-9]/);
});

test('without data nothing is judged; a health store’s nights fill the analysis and the statistics', async ({
  page,
  context,
}) => {
  await context.clearPermissions();
  await context.grantPermissions(['notifications']);
  await page.clock.setFixedTime('2026-03-10T09:00+03:00');
  await startDemo(page);
  await openFromHome(page, 'UykuAnalizEkrani');
  await expect(value(page, 'Best score')).toHaveText('-');
  await expect(shown(page)).not.toContainText('Needs attention');
  await button(page, 'Sleep Tracking').click();
  await button(page, 'Track My Sleep').click();
  await expect(page.getByRole('alertdialog')).toContainText('Microphone permission required');

  await page.addInitScript(
    (nights) => {
      globalThis.velmoraPhone = {
        VelmoraHealthConnect: {
          getSdkStatus: async () => 3,
          hasSleepPermission: async () => true,
          readRecentSleepSessions: async () => nights,
        },
      };
    },
    [
      aHealthNight('2026-01-05T23:00+03:00', 300),
      aHealthNight('2026-03-08T23:00+03:00', 420),
      aHealthNight('2026-03-09T23:00+03:00', 480),
    ],
  );
  await startDemo(page);
  await openFromHome(page, 'UykuAnalizEkrani');
  await expect(value(page, 'Sleep window')).toHaveText('23:00 - 07:00');
  await expect(value(page, 'Deep sleep')).toHaveText('20% · 1h 36m');
  await expect(value(page, 'Average sleep duration')).toHaveText('7h 30m');
  expect(await findBarriers(page)).toEqual([]);
  await button(page, 'Yearly Detail').click();
  await expect(shown(page).getByRole('listitem')).toHaveCount(3);
  await expect(value(page, 'Avg duration')).toHaveText('6h 40m');
  expect(await findBarriers(page)).toEqual([]);
});
