/*
 * Runs detection on a test phone from motion samples to countdown, escalation and recovery, with
 * pass moving the time on. Each test gets a new phone and one page on it. A second page on the
 * same phone acts as another tab, and closing a page and opening a new one acts as a restart,
 * after which the stored state has to carry over what matters.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { writeJSON } from '../../core/store/json.ts';
import { updateWalkSessionState } from '../../core/walk/walkSession.ts';
import { phone } from '../../phone/index.ts';
import { keyInTest } from '../../phone/testing.ts';
import { systemClock } from '../clock.ts';
import { playMotion, UPRIGHT } from '../testing.ts';
import { aFall, aPhone, pass, storeContacts } from '../testPhone.ts';
import { DetectionWatch } from './DetectionWatch.ts';
import { DETECTED_FALL, TEST_FALL } from './fallRecord.ts';

let it: Awaited<ReturnType<typeof aPhone>>;
let page: ReturnType<typeof it.openPage>;

async function fallOpensCountdown(): Promise<boolean> {
  await playMotion(it.motion, pass);
  return page.alarm.getAlert()?.stage === 'countdown';
}

beforeAll(textsReady);
beforeEach(async () => {
  it = await aPhone();
  page = it.openPage();
});

test('a walk has 15 s without detection, and a cancel during it does not outlast it', async () => {
  updateWalkSessionState({ tracking: true, startedAt: 'today' });
  // A listener that throws must keep neither the countdown nor the screen from appearing.
  page.engine.baglan(() => {
    throw new Error('a listener’s own fault');
  });
  expect(await page.engine.aktiviteIcinOtomatikBaslat()).toBe(true);
  expect(await fallOpensCountdown()).toBe(false);
  // The first motion has already used up part of the 15 s, so 11 s more are enough for the next
  // fall to count.
  await pass(11_000);
  expect(await fallOpensCountdown()).toBe(true);
  expect(page.view.showScreen).toHaveBeenCalled();
  expect((await page.scheduler.getActiveEscalation())?.trigger.aciklama).toBe('Yuruyus esnasinda dusme algilandi');

  await page.cancelPendingVerification();
  // With tracking off, steps or metres cannot rearm the detector early; hasMeaningfulWalkResume
  // then holds out until 8 s after the cancel.
  updateWalkSessionState({ tracking: false });
  expect(await fallOpensCountdown()).toBe(false);
  await pass(8000);
  expect(await fallOpensCountdown()).toBe(true);
});

test('an activity hands the detector back as it found it', async () => {
  const { engine } = page;
  const state = () => [engine.aktifMi() && engine.source, it.texts.get('@dusme_aktif_kaynak'), it.seen.screenLocks];
  // Both starts overlap on purpose. They must share one pair of subscriptions and one screen lock,
  // and the stored source stays 'activity' while the jump runs on top of it.
  await Promise.all([engine.aktiviteIcinOtomatikBaslat(), engine.aktiviteIcinOtomatikBaslat('jump')]);
  expect([...it.motion.subscribers].map(({ intervalMs }) => intervalMs)).toEqual([10, 10]);
  expect(state()).toEqual(['jump', 'activity', 1]);
  await engine.aktiviteBitti('jump');
  expect(state()).toEqual(['activity', 'activity', 1]);
  await engine.aktiviteBitti('activity', async () => false);
  expect([...state(), it.motion.subscribers.size]).toEqual([false, undefined, 0, 0]);

  await engine.start();
  // Detection already runs by hand, so the activity's start answers false, and its end must not
  // switch off what it did not switch on.
  expect(await engine.aktiviteIcinOtomatikBaslat()).toBe(false);
  await engine.aktiviteBitti('activity', async () => false);
  expect(state()).toEqual(['manual', 'manual', 1]);
});

test('a tab follows the switch of another one, and leaves its game as it is', async () => {
  const other = it.openPage();
  const canHelp = vi.fn(async () => true);
  // The first item tells whether the stored switch was followed, not whether detection runs:
  // [true, false] is a switch-off that was carried out.
  const followed = async () => [
    await other.engine.followStored(canHelp),
    other.engine.aktifMi() && other.engine.source,
  ];

  await page.engine.aktiviteIcinOtomatikBaslat('jump');
  canHelp.mockResolvedValueOnce(false);
  expect(await followed()).toEqual([false, false]);
  // The tab that may not help must leave the stored source to the tab playing the game.
  expect(it.texts.get('@dusme_aktif_kaynak')).toBe('jump');
  await page.engine.aktiviteBitti('jump');
  expect(await followed()).toEqual([true, 'manual']);
  await page.engine.stop();
  expect(await followed()).toEqual([true, false]);

  // The failed write leaves the store at the earlier switch-off. Following that would stop a
  // detector the user has just started, so the tab reports false and keeps running; a failed read
  // is treated alike.
  vi.spyOn(phone.store, 'setMany').mockRejectedValueOnce(new Error('The phone is full'));
  await other.engine.start();
  expect(await followed()).toEqual([false, 'manual']);
  vi.spyOn(phone.store, 'getMany').mockRejectedValueOnce(new Error('The store is closed'));
  expect(await followed()).toEqual([false, 'manual']);
});

test('without a sensor it does not pass for running', async () => {
  phone.motion = undefined;
  await expect(page.engine.start()).rejects.toThrow();
  // A stored flag left behind here would make detection look switched on although no sensor
  // delivers samples.
  expect([page.engine.aktifMi(), it.texts.has('@dusme_aktif')]).toEqual([false, false]);
});

test('a sensor that falls silent is reported', async () => {
  const show = vi.fn();
  phone.toasts = { show };
  const watch = new DetectionWatch(systemClock, page.engine, page.suppression);
  await page.engine.start();
  await playMotion(it.motion, pass, [[8000, UPRIGHT]]);
  expect(watch.getStatus().state).toBe('watching');
  // Time passes without samples. Asking for the status twice afterwards must still leave a single
  // message.
  await pass(20_000);
  expect([watch.getStatus().state, await watch.isWatching(), show.mock.calls.length]).toEqual(['silent', false, 1]);
});

test('after a restart at most 45 s of a suppression are left', async () => {
  await page.suppression.suppressFallDetectionFor(170_000);
  page.close();
  page = it.openPage();
  await page.engine.start();
  // 30 s lie within the 45 s cap; the refused motion and 11 s more use up the rest. Without the
  // cap, about 125 s would still remain.
  await pass(30_000);
  expect(await fallOpensCountdown()).toBe(false);
  await pass(11_000);
  expect(await fallOpensCountdown()).toBe(true);
});

describe('recovery after a restart', () => {
  // Writes the record alone, as if the page had gone before the scheduler took the fall over.
  const storeFall = (aciklama: string) => writeJSON(keyInTest('@dusme_son_kayit'), { ...aFall(aciklama), userId: '7' });
  const detect = async () => {
    await page.engine.start();
    await playMotion(it.motion, pass);
  };

  // The shared wait of 260 s keeps a fall recent enough to recover; 400 s before it make 660 s,
  // the 11 minutes that are too old. The note lasts 120 s and the lock 180 s, so a cancelled or
  // escalated fall must stay settled without them.
  test.each([
    { fall: 'that never reached the scheduler', before: () => storeFall(DETECTED_FALL), calls: 2 },
    { fall: 'of 11 minutes ago', before: () => storeFall(DETECTED_FALL).then(() => pass(400_000)), calls: 0 },
    { fall: 'that was a test', before: () => storeFall(TEST_FALL), calls: 0 },
    { fall: 'that was cancelled', before: () => detect().then(page.cancelPendingVerification), calls: 0 },
    { fall: 'that was escalated', before: () => detect().then(() => pass(50_000)), calls: 0 },
    {
      fall: 'before there were contacts',
      async before() {
        await storeContacts([]);
        await detect();
        expect(page.view.tellNoContact).toHaveBeenCalledOnce();
        // A contact exists again before recovery, so sending nothing cannot be put down to an
        // empty list.
        await storeContacts([{ phone: '+905550102030' }]);
      },
      calls: 0,
    },
  ])('of a fall $fall sends $calls things', async ({ before, calls }) => {
    it.withModule('+905550102030');
    await before();
    await pass(260_000); // the cancel note and the lock have expired
    page.close();
    // Emptied between the two pages, so that only what recovery sends is counted and not the first
    // page's own escalation.
    it.seen.outgoing.length = 0;
    page = it.openPage();
    // The second round must add nothing to the total. The 200 s in between outlast the 180 s lock,
    // so the lock alone cannot prevent a repeat.
    for (const _ of [1, 2]) {
      await page.recoverEscalationAfterVerificationTimeout();
      await pass(200_000);
    }
    expect(it.seen.outgoing).toHaveLength(calls);
  });
});
