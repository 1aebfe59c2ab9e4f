/*
 * Plays falls on a simulated phone and follows them from the switch through countdown and alarm to
 * the messages and calls. A script put into each page counts tones and vibrations and keeps links
 * from leaving, and the tests read these notes back. Most tests first save contacts and then move
 * an installed clock by hand, so that minutes of waiting take moments. The last one hands in a
 * calling module and expects the calls to be made without a tap.
 */
import type { Page } from 'playwright/test';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, startDemo, storedText } from './journey.ts';
import { holdPhone, MOTION_PERMISSIONS } from './motion.ts';
import { test } from './phones.ts';
import { setVisibility } from './playing.ts';
import { createMember } from './servicePage.ts';

/** Of a phone's browser that is set to desktop sites. */
const DESKTOP_SITES = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/140.0 Safari/537.36';
// This starting position differs from the one that the first test sets later. A message with the
// later one therefore shows that the position was followed during the alarm.
test.use({
  permissions: MOTION_PERMISSIONS,
  geolocation: { latitude: 41.01, longitude: 28.97 },
  userAgent: DESKTOP_SITES,
  serviceWorkers: 'block', // the alarm must not need what only a later visit has
});

/**
 * These notes live in the page itself. A reload runs the init script again and starts them at
 * zero, so compare only counts taken from the same load.
 */
interface Noted {
  tones: number;
  vibrations: number;
  links: string[];
  calls: string[];
}
type Watched = typeof globalThis & { seen: Noted };
/**
 * What comes back is a copy, not the live object. Two results can be compared as before and after.
 */
const seen = (page: Page) => page.evaluate(() => (globalThis as Watched).seen);

/** Notes what leaves the phone: sound, vibration, and links to other apps. */
function watchOutputs(): void {
  // This function is sent to the browser as text and runs there before the page's scripts. It
  // can't use constants or imports of this module; types are fine, since they are gone by then.
  const noted: Noted = { tones: 0, vibrations: 0, links: [], calls: [] };
  (globalThis as Watched).seen = noted;
  // The real method is kept and called below, so the oscillators still run as the app expects
  // while they are counted.
  const { start } = OscillatorNode.prototype;
  OscillatorNode.prototype.start = function (when) {
    noted.tones += 1;
    start.call(this, when);
  };
  // The real vibration is replaced. The count is raised before it is compared, so the caller is
  // told true from the first time on.
  Navigator.prototype.vibrate = () => ++noted.vibrations > 0;
  // This catches links that code clicks through click(). The click is not passed on, so the page
  // stays where it is, and the decoded address can be compared as plain text.
  HTMLAnchorElement.prototype.click = function () {
    noted.links.push(decodeURIComponent(this.href));
  };
}

/**
 * Searches the whole page, because dialogs may lie outside the shown screen. The exact name
 * matters: "Send a message" would otherwise also match "Send a message: 05550102031".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const toggle = (page: Page) => shown(page).getByRole('switch', { name: 'Fall Monitoring' });
const countdown = (page: Page) => page.getByRole('dialog', { name: 'Emergency countdown' });
const person = (page: Page, place: number) => shown(page).getByRole('group', { name: `Person ${place}` });

/**
 * Saves two unlike contacts: the first has a name and an international number, the second has no
 * name, a local number and its location switch turned over. That switch is clicked, not set, so a
 * second call after a successful save could turn it back. The default of 600 seconds leaves room
 * for the clock jumps of the tests.
 */
async function saveContacts(page: Page, seconds = '600') {
  await openRoute(page, 'ProfilAcilKontak');
  await shown(page).getByLabel('Delay timer (seconds)').fill(seconds);
  await person(page, 1).getByLabel('Name').fill('Ada');
  await person(page, 1).getByLabel('Phone').fill('+90 555 010 20 30');
  await person(page, 2).getByLabel('Phone').fill('0555 010 20 31');
  await person(page, 2).getByRole('switch', { name: 'Share location' }).click();
  await button(page, 'Save emergency contacts').click();
  // Leaving the form is the sign that the contacts were accepted. A refused number or an open
  // question would keep the form on the screen and end the test here.
  await expect(shown(page)).not.toHaveAttribute('data-screen', 'ProfilAcilKontak');
}

test.beforeEach(async ({ context }) => {
  test.slow();
  // Belongs to the context, so it also reaches a second tab and runs again after a reload. Phones
  // opened through openPhone have contexts of their own and must add it themselves.
  await context.addInitScript(watchOutputs);
});

test('a fall on any screen is counted down, outlasts a reload, and waits with an alarm for a tap', async ({ page }) => {
  // Must come before the app loads, so that its timers use this clock from the start. The clock
  // still runs on by itself between the jumps, which is why times are matched loosely below.
  await page.clock.install();
  const phone = await holdPhone(page);
  await startDemo(page);
  await saveContacts(page);
  await openRoute(page, 'DusmeAlgilama');
  await expect(shown(page).getByText('You have to tap to call')).toBeVisible();
  await expect(shown(page).getByText(/only while Velmora is on the screen/)).toBeVisible();
  await toggle(page).click();
  await expect(shown(page).getByText(/Not watching right now/)).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);
  // Turning the switch on is not yet watching: the screen says so until these 15 seconds have
  // passed. A fall is played only after this step.
  await page.clock.fastForward(15_000);
  await expect(shown(page).getByText('Tracking is active, sensors are listening.')).toBeVisible();

  await openRoute(page, 'SuTakipAnimasyon');
  await button(page, 'Not on the list? Add a drink').click();
  // The network is gone before the fall, so the countdown and its alarm have to start without it.
  await page.context().setOffline(true);
  await phone.fall();
  await button(page, 'Stop the countdown').click({ trial: true }); // it lies above the open form
  // The smaller of the two counts must pass 1, so there were at least two tones and two
  // vibrations. One signal at the start would not be enough.
  await expect.poll(async () => Math.min((await seen(page)).tones, (await seen(page)).vibrations)).toBeGreaterThan(1);
  expect(await findBarriers(page)).toEqual([]);
  // Neither Escape nor going back may put the countdown away.
  await page.keyboard.press('Escape');
  await page.goBack();
  await expect(countdown(page)).toBeVisible();

  await page.clock.fastForward(200_000);
  // The reload needs the network, since service workers are blocked here and nothing else would
  // serve the page.
  await page.context().setOffline(false);
  await page.reload();
  // Of 600 seconds 200 were skipped, so 400 are left, or somewhat fewer for the time that really
  // passed. A countdown started anew by the reload would show nearly 600.
  await expect(countdown(page).getByRole('timer')).toHaveText(/^(400|3\d\d) sec$/);
  // Skips the 400 seconds that can be left at most, so the countdown is surely over.
  await page.clock.fastForward(400_000);
  const waiting = page.getByRole('dialog', { name: 'Nobody has been reached' });
  await expect(waiting).toBeVisible();
  await expect(shown(page).getByText('Nobody was reached: no call or message was started.')).toBeAttached();
  expect(await findBarriers(page)).toEqual([]);
  // Taken after the reload. The alarm must add at least two vibrations to this count, and the list
  // of links must still be empty, as nobody has tapped yet.
  const before = await seen(page);
  await expect.poll(async () => (await seen(page)).vibrations).toBeGreaterThan(before.vibrations + 1);
  expect(before.links).toEqual([]);

  await page.context().setGeolocation({ latitude: 41.02, longitude: 28.98 });
  // Each try moves the clock a minute on before it reads the dialog. The poll thus drives the
  // app's timers itself, and how many minutes pass depends on the number of tries.
  const messageLater = async () => {
    await page.clock.fastForward(60_000);
    return waiting.textContent();
  };
  await expect.poll(messageLater).toContain('q=41.02,28.98');
  await button(page, 'Send a message').click();
  await button(page, 'Send a message: 05550102031').click();
  await button(page, 'Call Ada').click();
  await expect(page.getByRole('dialog', { name: 'Get help' })).toBeVisible();
  const after = await seen(page);
  // The links stand in the order of the taps. The second message has no location because
  // saveContacts turned sharing off for that person.
  expect(after.links).toEqual([
    'sms:+905550102030?body=EMERGENCY: a fall was detected for User. Location: https://maps.google.com/?q=41.02,28.98',
    'sms:05550102031?body=EMERGENCY: a fall was detected for User. Location: not available',
    'tel:+905550102030',
  ]);
  // Unlike a jump, runFor fires every timer that falls due on the way. A vibration that still
  // repeated would show up in these three seconds.
  await page.clock.runFor(3000);
  expect((await seen(page)).vibrations).toBe(after.vibrations);

  await button(page, 'No more help needed').click();
  await expect(shown(page).getByText('Phone app opened')).toBeVisible();
  await expect(toggle(page)).toBeChecked();
});

/**
 * Each entry opens something that can be in the way when a fall comes, and returns a check that it
 * is open. The test runs that check before the fall and again at the end, so the check must not
 * change anything.
 */
const OPENED = {
  picker: async (page: Page) => {
    const wheel = page.getByRole('dialog').getByRole('listbox');
    await openRoute(page, 'SuTakipAnimasyon');
    await shown(page)
      .getByRole('button', { name: /^Target amount of water/ })
      .click();
    await wheel.press('Home');
    // Home goes to the first amount and the arrow one further, to 1.2 L. The choice is not
    // confirmed, so the open picker has a state of its own that must come back.
    await wheel.press('ArrowDown');
    return () => expect(wheel.getByRole('option', { selected: true })).toHaveText('1.2 L');
  },
  question: async (page: Page) => {
    await openRoute(page, 'ProfilAcilKontak');
    // The name is typed but not saved. Going back then raises the question, which stays unanswered
    // during the fall.
    await person(page, 1).getByLabel('Name').fill('Grace');
    await button(page, 'Back').click();
    return () => expect(page.getByRole('alertdialog', { name: 'Your changes are not saved yet' })).toBeVisible();
  },
};
for (const [what, open] of Object.entries(OPENED)) {
  test(`after a fall, a ${what} that was open takes no tap from the fall screen, and comes back`, async ({ page }) => {
    await page.setViewportSize({ width: 360, height: 740 });
    await page.clock.install();
    const phone = await holdPhone(page);
    await startDemo(page);
    await saveContacts(page);
    await openRoute(page, 'DusmeAlgilama');
    await toggle(page).click();
    await expect(shown(page).getByText(/Not watching right now/)).toBeVisible();
    await page.clock.fastForward(15_000);
    const isOpen = await open(page); // above the fall screen, which opens once more
    await isOpen();

    await phone.fall();
    // Doubled text on a small screen is the hard case: both buttons must still be entirely in
    // view, without scrolling.
    await page.evaluate(() => {
      document.documentElement.style.fontSize = '200%';
    });
    await expect(button(page, 'Stop the countdown')).toBeInViewport({ ratio: 1 });
    await expect(button(page, 'I need help now')).toBeInViewport({ ratio: 1 });
    // A plain click waits until nothing covers the button. A picker or question left on top would
    // make it time out.
    await button(page, 'Stop the countdown').click();
    await expect(page.getByRole('alertdialog')).toHaveAccessibleName('Countdown stopped');
    await button(page, 'OK').click();
    await expect(shown(page)).toHaveAttribute('data-screen', 'DusmeAlgilama');
    await expect(page.locator('dialog:modal')).toHaveCount(0);
    // What was open lies on the screen beneath. The picker is reached again with Back, the
    // question with Home.
    await button(page, what === 'question' ? 'Home' : 'Back').tap();
    await isOpen();
  });
}

test('whoever goes on tapping where "I need help now" was makes the call, and does not end the alarm', async ({
  page,
}) => {
  await startDemo(page);
  await page.evaluate(() => {
    Geolocation.prototype.watchPosition = () => 1; // indoors: the countdown stays on the screen until it is given up
  });
  await openRoute(page, 'ProfilAcilKontak');
  await person(page, 1).getByLabel('Phone').fill('+90 555 010 20 30');
  await button(page, 'Save emergency contacts').click();
  await expect(shown(page)).not.toHaveAttribute('data-screen', 'ProfilAcilKontak');
  // Two upright phones, then one on its side with larger text, because the place of the buttons
  // depends on the room they have.
  for (const [width, height, textSize] of [
    [393, 720, '100%'],
    [412, 915, '100%'],
    [844, 390, '175%'],
  ] as const) {
    await page.setViewportSize({ width, height });
    await page.evaluate((size) => {
      document.documentElement.style.fontSize = size;
      // Emptied in each round, or the call of the round before would satisfy the poll at once.
      (globalThis as Watched).seen.links = [];
    }, textSize);
    await openRoute(page, 'DusmeAlgilama');
    await button(page, 'Run a fall test').click();
    const help = button(page, 'I need help now');
    await expect(help).toBeInViewport({ ratio: 1 });
    // Measured once, before the first tap. Later taps go to this same point, whatever has come to
    // lie there by then.
    const { x, y, width: wide, height: high } = (await help.boundingBox()) as DOMRect;
    const tapThere = async () => {
      await page.touchscreen.tap(x + wide / 2, y + high / 2);
      return (await seen(page)).links;
    };
    // The poll taps again with every try until a call is started. The button pressed next must
    // still be there, which shows that none of those taps ended the alarm.
    await expect.poll(tapThere).toContain('tel:+905550102030');
    await button(page, 'No more help needed').tap();
    await expect(page.locator('dialog:modal')).toHaveCount(0);
  }
});

test('what is missing is said at the switch, and a hidden page admits that it did not watch', async ({
  page,
  context,
}) => {
  await context.clearPermissions();
  // Motion stays allowed and only the location is missing, so the later message can't come from
  // the sensor.
  await context.grantPermissions(MOTION_PERMISSIONS.filter((name) => name !== 'geolocation'));
  await holdPhone(page);
  await startDemo(page);
  await openRoute(page, 'DusmeAlgilama');
  await toggle(page).click();
  await expect(page.getByText('Emergency contact required')).toBeVisible();
  await button(page, 'OK').click();
  await expect(toggle(page)).not.toBeChecked();

  await button(page, 'Add an emergency contact').click();
  await person(page, 1).getByLabel('Phone').fill('0555 01');
  await button(page, 'Save emergency contacts').click();
  await button(page, 'OK').click();
  await expect(person(page, 1).getByLabel('Phone')).toHaveAttribute('aria-invalid', 'true');
  expect(await findBarriers(page)).toEqual([]);
  // The form holds a refused number at this point. Hiding and showing the page must not throw away
  // what was typed.
  await setVisibility(page, 'hidden');
  await setVisibility(page, 'visible');
  await person(page, 1).getByLabel('Name').fill('Ada');
  await expect(person(page, 1).getByLabel('Phone')).toHaveValue('0555 01');
  await person(page, 1).getByLabel('Phone').fill('+44 7911 12345');
  await person(page, 2).getByLabel('Phone').fill('+44 7911 12346');
  // A number can be accepted, refused or, as here, asked about. The questions come one after the
  // other, and a confirmed number is not asked about again while it stays the same.
  const question = page.getByRole('alertdialog', { name: 'Is this number right?' });
  await button(page, 'Save emergency contacts').click();
  await expect(question).toContainText('+44791112345');
  await button(page, 'It is right').click();
  await expect(question).toContainText('+44791112346');
  await button(page, 'Correct it').click();
  await expect(person(page, 2).getByLabel('Phone')).toBeFocused();
  await person(page, 2).getByLabel('Phone').fill('+44 7911 12347');
  await button(page, 'Save emergency contacts').click();
  await expect(question).toContainText('+44791112347'); // the first one is confirmed
  await button(page, 'Correct it').click();
  // Writes over both doubtful numbers with ones that raise no question. None of the earlier
  // attempts saved anything, so the location switch is turned here for the first time.
  await saveContacts(page);

  await toggle(page).click();
  await expect(page.getByRole('alertdialog')).toContainText('Location is not allowed.');
  await button(page, 'OK').click();
  await setVisibility(page, 'hidden');
  await setVisibility(page, 'visible');
  await expect(shown(page).getByText(/was not watching from/)).toBeVisible();

  // Replaces the request for the screen lock, which has no effect on a lock already held. Hiding
  // and showing the page makes the app ask again and meet the refusal.
  const refuseToStayOn = () => {
    WakeLock.prototype.request = () => Promise.reject(new DOMException('The battery is low', 'NotAllowedError'));
  };
  await page.evaluate(refuseToStayOn);
  await setVisibility(page, 'hidden');
  await setVisibility(page, 'visible');
  await expect(shown(page).getByText(/Your phone may turn its screen off/)).toBeVisible();
  await expect(shown(page).getByText(/Tracking is active/)).toHaveCount(0);

  // A page that nobody has tapped yet. Playwright's own calls count as taps.
  await page.addInitScript(() => Object.defineProperty(UserActivation.prototype, 'hasBeenActive', { value: false }));
  // An init script acts only on pages loaded after it was added, hence the reload.
  await page.reload();
  await expect(page.getByText(/The alarm can sound only after you have tapped/)).toBeVisible();
});

test('a tab that comes to the front follows the switch of another one', async ({ page, context }) => {
  await holdPhone(page);
  await startDemo(page);
  await saveContacts(page);
  const other = await context.newPage();
  await holdPhone(other);
  await startDemo(other);
  // The tab at the back is hidden before the other is shown, as when somebody changes tabs. Both
  // pages share one context and so one store.
  const turnTo = async (front: Page, back: Page) => {
    await setVisibility(back, 'hidden');
    await setVisibility(front, 'visible');
  };
  await setVisibility(page, 'hidden');
  await openRoute(other, 'DusmeAlgilama');
  await toggle(other).click();
  // Waits until the choice is stored. The other tab could otherwise come forward and read the old
  // value.
  await expect.poll(() => storedText(other, '@dusme_aktif')).toBe('1');

  await turnTo(page, other);
  await expect(page.getByText('Fall detection is on and keeps the screen lit.')).toBeVisible();
  await openRoute(page, 'DusmeAlgilama');
  await toggle(page).click();
  await expect(toggle(page)).not.toBeChecked();
  await turnTo(other, page);
  await expect(toggle(other)).not.toBeChecked();
});

test('without a motion sensor the switch stays off and says why', async ({ page }) => {
  // No holdPhone here, unlike in the other tests with the switch. The contacts are saved, so their
  // absence can't be what stops it.
  await startDemo(page);
  await saveContacts(page);
  await openRoute(page, 'DusmeAlgilama');
  await toggle(page).click();
  await expect(page.getByText('Fall detection could not be started')).toBeVisible();
  await button(page, 'OK').click();
  await expect(toggle(page)).not.toBeChecked();
});

/** A calling module as a native shell hands it in. The second contact answers. */
function handInCallingModule(): void {
  // Runs in the page like watchOutputs and writes to the notes made there, so a phone with this
  // module needs both scripts.
  const granted = async () => 'granted' as const;
  globalThis.velmoraPhone = {
    permissions: { isDefined: () => true, check: async () => true, request: granted, requestMany: async () => ({}) },
    VelmoraEmergencyCall: {
      sendSms: async (number, text) => (globalThis as Watched).seen.calls.push(`sms ${number} ${text}`) > 0,
      async callNumber(number) {
        (globalThis as Watched).seen.calls.push(`call ${number}`);
        // The first contact ends in 30 and reports idle, the second ends in 31 and reports
        // offhook. The event is sent before the promise of callNumber settles, so a listener added
        // after the call would miss it.
        const detail = { phone: number, state: number.endsWith('31') ? 'offhook' : 'idle' };
        dispatchEvent(new CustomEvent('VelmoraEmergencyCallStateChanged', { detail }));
      },
    },
  };
}

test('contacts saved on one phone are called in turn by another that has a calling module', async ({
  openPhone,
  server,
}) => {
  const member = await createMember(server.db, 'Deniz');
  // Both phones belong to the same member, but each has its own context. The contacts can reach
  // the second one only through the server.
  const openApp = async (withModule: boolean) => {
    const { context, page } = await openPhone(member, {}, new Date());
    await context.addInitScript(watchOutputs);
    if (withModule) await context.addInitScript(handInCallingModule);
    await page.goto(server.url);
    await expect(shown(page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
    return page;
  };
  await saveContacts(await openApp(false), '100');

  const second = await openApp(true);
  await openRoute(second, 'DusmeAlgilama');
  await expect(shown(second).getByText('+905550102030')).toBeVisible();
  await expect(shown(second).getByText('You have to tap to call')).toHaveCount(0);
  const reports: string[] = [];
  second.on('request', (request) => request.url().endsWith('/emergency') && reports.push(request.method()));

  await button(second, 'Run a fall test').click();
  // The delay is 100 seconds, and up to 40 may have passed while the page got this far.
  await expect(countdown(second).getByRole('timer')).toHaveText(/^(100|[6-9]\d) sec$/);
  await button(second, 'Stop the countdown').click();
  await expect(second.getByText('Countdown stopped')).toBeVisible();
  await button(second, 'OK').click();
  // Goes well past the 100 seconds of the stopped countdown. Had it gone on in secret, its calls
  // would appear in the exact list below.
  await second.clock.fastForward(130_000);

  await button(second, 'Run a fall test').click();
  await expect(countdown(second)).toBeVisible();
  await second.clock.fastForward(100_000);
  await expect(shown(second).getByText('A contact answered the call.')).toBeVisible();
  await expect(countdown(second)).toBeHidden();
  expect((await seen(second)).calls).toEqual([
    expect.stringMatching(/^sms \+905550102030 EMERGENCY: a fall was detected for Deniz\. Status: Test fall/),
    'call +905550102030',
    'call 05550102031',
  ]);
  expect(reports).toEqual(['POST', 'POST']);
});
