/*
 * Plays four games from start to payment and checks that points are paid exactly once, even when
 * saving fails, a button is tapped twice or the phone is offline. Each journey makes the next
 * award fail, saves again or taps twice, and finally reads the total from `ledger` once the phone
 * is online and the page reloaded. Games that move are driven by hand-run display frames and a
 * narrowed `Math.random`, so that their course does not depend on speed or luck. Both replacements
 * live in the page and are gone after a reload.
 */
import type { Page } from 'playwright/test';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, startDemo } from './journey.ts';
import { test } from './phones.ts';
import {
  button,
  confirm,
  counter,
  doubleTap,
  failNextAward,
  ledger,
  openGame,
  saveAgain,
  setVisibility,
  text,
} from './playing.ts';
import { createMember } from './servicePage.ts';

// Each journey plays a whole game.
test.slow();

/**
 * `var` is needed here: only that makes the function a property of `window` for TypeScript, where
 * `takeOverFrames` assigns it.
 */
declare global {
  /** Runs display frames of 50 ms by hand, so that game time does not depend on the machine. */
  var runFrames: (count: number) => Promise<void>;
}

/**
 * From this call on, animation callbacks wait in a map until `runFrames` calls them, so the game
 * stands still between two calls. Call it once the page has loaded, before the part that is to be
 * timed.
 */
const takeOverFrames = (page: Page) =>
  page.evaluate(() => {
    const waiting = new Map<number, FrameRequestCallback>();
    // Starts far above the browser's own handles, so that the two kinds are not confused.
    let handle = 1e6;
    let time = performance.now();
    const { cancelAnimationFrame: cancel } = window;
    window.requestAnimationFrame = (callback) => {
      waiting.set(++handle, callback);
      return handle;
    };
    // An id that is not in the map was requested before the takeover and goes to the browser's own
    // function.
    window.cancelAnimationFrame = (id) => waiting.delete(id) || cancel(id);
    window.runFrames = async (count) => {
      for (let i = 0; i < count; i += 1) {
        time += 50;
        // Copied and cleared before the calls, because a callback usually requests its next frame.
        // Iterating over the map itself would run that one too, within the same frame and without
        // end.
        const due = [...waiting.values()];
        waiting.clear();
        for (const callback of due) callback(time);
        if (i % 20 === 0) await new Promise((resolve) => setTimeout(resolve)); // lets React render
      }
    };
  });
/**
 * 20 frames of 50 ms make a second, so 10 seconds are 200 frames.
 */
const playFor = (page: Page, seconds: number) => page.evaluate((count) => runFrames(count), seconds * 20);

test('the horse is fed by keyboard, offline; a failed save is repeated and pays once', async ({ page, context }) => {
  await startDemo(page);
  await openGame(page, 'Feed the Horse Right');
  await context.setOffline(true);
  // Finishing before the horse has eaten loses the game, which also gives Restart something to do.
  await button(page, 'Finish Game').click();
  await expect(text(page, 'You lost')).toBeVisible();
  await button(page, 'Restart').click();
  await expect(text(page, '🐴')).toBeInViewport({ ratio: 1 });

  for (const food of ['Dry Hay', 'Apple', 'Carrot', 'Water', 'Oats', 'Grilled Chicken', 'Fish', 'Avocado']) {
    await button(page, new RegExp(`^${food}`)).press('Enter');
    await expect(page.getByRole('dialog', { name: 'Good choice' })).toContainText(`${food} was good for the horse.`);
    // Closes the dialog without aiming at a button, so the focus must be inside it by then.
    await page.keyboard.press('Enter');
  }
  await failNextAward(page);
  await doubleTap(page, 'Finish Game');
  await saveAgain(page);
  await expect(text(page, '353 points')).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);
  await context.setOffline(false);
  await page.reload();
  // Had the double tap or the repeated save paid again, the total would be above 353.
  expect(await ledger(page)).toBe(353);
});

test('the friend lives a day, which pays each time it is finished, and keeps its goal over a reload', async ({
  page,
  context,
}) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // Holds the date still, so that the game's day cannot change in the middle of the journey.
  await page.clock.setFixedTime('2026-03-28T12:00:00Z');
  await startDemo(page);
  await openRoute(page, 'VelmoraFriend');
  await confirm(page, 'Daily game rule');
  await context.setOffline(true);
  for (const move of ['Oat Bowl', 'Grilled Chicken', 'Fish', 'Lentil Soup', 'Walking', 'Workout', 'Trekking'])
    await button(page, move).click();
  await button(page, 'Mountain Climbing').press('Enter');
  await expect(text(page, '1,080 kcal')).toBeVisible();
  await failNextAward(page);
  await button(page, 'Finish Day').click();
  await saveAgain(page);
  await confirm(page, 'Restore the balance');
  await expect(text(page, 'New Weight: 97.96 kg')).toBeVisible();
  await expect(text(page, 'Score Contribution: +6')).toBeVisible();
  await button(page, '97 kg').click();
  await button(page, 'Lock Weight').click();
  await confirm(page, 'Lock the weight', 'Yes');
  await confirm(page, 'Goal locked');
  await expect(text(page, 'Locked for the 97.0 kg goal.')).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);

  await context.setOffline(false);
  await startDemo(page);
  await openGame(page, 'Velmora Friend');
  // The goal was locked at 97 kg before the app was opened anew, so another weight can no longer
  // be chosen.
  await expect(button(page, '96 kg')).toBeDisabled();
  await button(page, 'Finish Day').click();
  await confirm(page, 'Restore the balance');
  await expect(text(page, 'Score Contribution: +2')).toBeVisible();
  // The first day paid 6 and the second 2. The failed save of the first adds nothing.
  expect(await ledger(page)).toBe(8);
});

test('thirty foods are sorted offline, and a second phone shows the day', async ({ openPhone, server }) => {
  const member = await createMember(server.db);
  const open = async () => {
    const phone = await openPhone(member, { reducedMotion: 'reduce' });
    await phone.page.goto(server.url);
    await expect(shown(phone.page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
    // Leaves the food table unshuffled: 23 healthy foods, then 7 limited ones.
    await phone.page.evaluate(() => {
      const { random } = Math;
      // Draws now lie between 0.99 and 1, which of 30 items means the last: 0.99 * 30 is 29.7,
      // rounded down to index 29.
      Math.random = () => 0.99 + random() / 100;
    });
    await openGame(phone.page, 'Throw It in the Correct Basket');
    return phone;
  };
  const { page, context } = await open();
  await context.setOffline(true);
  // The first food is a healthy one, so this throw is wrong. The second tap must not throw the
  // next food as well.
  await doubleTap(page, 'Unhealthy Food');
  await expect(counter(page, 'Wrong')).toHaveText('1');
  await takeOverFrames(page);
  for (let right = 1; right < 30; right += 1) {
    // One food is gone already, so `right` from 1 to 22 covers the other healthy ones and 23 to 29
    // the seven limited ones.
    await page.keyboard.press(right < 23 ? 'ArrowRight' : 'ArrowLeft');
    // The key is pressed once; only the frames are repeated, a second at a time, until the throw
    // has been counted.
    await expect(async () => {
      await playFor(page, 1);
      expect(await counter(page, 'Right').textContent()).toBe(String(right));
    }).toPass();
  }
  await expect(text(page, 'Total score 143. 143 points were added')).toBeVisible();
  await expect(text(page, 'You threw it into Unhealthy Food; it should have been Healthy Food.')).toBeVisible();
  await expect(counter(page, 'Total')).toHaveText('143');
  expect(await findBarriers(page)).toEqual([]);

  await context.setOffline(false);
  await page.reload();
  expect(await ledger(page, member.id)).toBe(143);
  // The record may reach the server a little later, hence the polling. One game must leave one
  // record.
  await expect
    .poll(() => server.db.selectFrom('records').select('key').where('key', 'like', 'food-basket-%').execute())
    .toHaveLength(1);
  await expect(counter((await open()).page, 'Total')).toHaveText('143');
});

test('shopping: drag and keys move the basket, the game pauses out of view and pays once', async ({
  page,
  context,
}) => {
  await startDemo(page);
  await openGame(page, 'Healthy Food Shopping Game');
  await context.setOffline(true);
  const basket = text(page, 'Shopping Basket');
  const basketX = async () => (await basket.boundingBox())?.x ?? Number.NaN;
  await basket.hover();
  const centre = await basketX();
  await page.mouse.down();
  await page.mouse.move(389, 400);
  await page.mouse.up();
  // The keys later take the basket just as far to the other side, 99 pixels left of the centre.
  await expect.poll(basketX).toBeCloseTo(centre + 99);

  // Only apples, in the left lanes.
  await page.evaluate(() => {
    const { random } = Math;
    Math.random = () => random() / 100;
  });
  await takeOverFrames(page);
  await button(page, 'Start Game').press('Enter');
  await page.keyboard.down('ArrowLeft');
  await playFor(page, 10);
  await page.keyboard.up('ArrowLeft');
  await expect.poll(basketX).toBeCloseTo(centre - 99);

  await setVisibility(page, 'hidden');
  await expect(text(page, 'The game is paused')).toBeVisible();
  await setVisibility(page, 'visible');
  // Coming back into view does not resume the game: five seconds of frames must leave the time as
  // it is until Resume is pressed.
  const remaining = await counter(page, 'Remaining Time').innerText();
  await playFor(page, 5);
  await expect(counter(page, 'Remaining Time')).toHaveText(remaining);
  await button(page, 'Resume').press('Enter');
  await openRoute(page, 'AyarlarEkrani');
  await expect(shown(page)).toHaveAttribute('data-screen', 'AyarlarEkrani');
  await openRoute(page, 'SaglikliGidaAlisverisi');
  // Leaving for another screen has paused the game too, so Resume is offered again on return.
  await button(page, 'Resume').press('Enter');
  expect(await findBarriers(page)).toEqual([]);

  // Must be set before the frames run, since the game ends and saves within them.
  await failNextAward(page);
  await playFor(page, 135);
  await saveAgain(page);
  await expect(text(page, 'You reached a new high score for today.')).toBeVisible();
  const score = Number(await counter(page, 'Instant Score').innerText());
  expect(score).toBeGreaterThan(500);
  await expect(counter(page, "Today's Best")).toHaveText(String(score));
  expect(await findBarriers(page)).toEqual([]);
  await context.setOffline(false);
  await page.reload();
  // The score is paid at 35 percent, rounded: a score of 610 would give 213.5 and so 214 points.
  expect(await ledger(page)).toBe(Math.round(score * 0.35));
});
