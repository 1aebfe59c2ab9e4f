/*
 * Runs the alarm code against the browser's own IndexedDB and service worker, with only the clock
 * faked. A test plans alarms through `medicationVoiceAlarm` or `notifications`, moves time with
 * `pass`, and then compares `shown`, filled by the fake notification, and `heard`, filled by the
 * handler. Table, settings and both arrays are shared by the tests, so `afterEach` empties them.
 */
import i18next from 'i18next';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEDICINE_CHANNEL } from './alarmRules.ts';
import { openTable } from './database.ts';
import { medicationVoiceAlarm, notifications } from './notifications.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/**
 * Months count from 0, so this is 8:00 local time on 12 May; an alarm at `MORNING + 5 * HOUR` is
 * due at 13:00.
 */
const MORNING = new Date(2026, 4, 12, 8).getTime();

const kept = openTable('velmora-alarms', 'alarms');
/** Database and service worker know no fake time: wait behind all that they still have to answer. */
const settle = async () => {
  // One round is not enough: a ring composes, shows, and then changes the table again, and each of
  // these steps may wait for a real answer.
  for (let i = 0; i < 8; i++) {
    await vi.advanceTimersByTimeAsync(0);
    await kept.write(() => {});
    await navigator.serviceWorker.getRegistration();
  }
};
const pass = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms);
  await settle();
};

let tabs = 0;
/** The app in one more tab: the same stored table, a timer of its own. */
const openTab = async () => {
  // A new query makes the browser evaluate the module again, with its own `timer`, `waiting` and
  // `turn`.
  const address = `./alarms.ts?tab=${++tabs}`;
  (await import(/* @vite-ignore */ address)).startAlarms();
  await settle();
};

const shown: string[] = [];
const heard: Record<string, string>[] = [];
class FakeNotification {
  static permission = 'granted';
  constructor(_title: string, { body }: { body: string }) {
    if (FakeNotification.permission !== 'granted') throw new TypeError('No permission.');
    shown.push(body);
  }
}

beforeEach(async () => {
  // Everything not listed stays real, or the database and the worker could not go on working.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: MORNING });
  vi.stubGlobal('Notification', FakeNotification);
  notifications.setHandler?.(({ userInfo }) => heard.push(userInfo));
  // Text replaces the stored message, `null` keeps it, and `false` drops the notice. Here
  // 'summary' gets new words, 'late' gets `false`, and other ids get `null`.
  notifications.setComposer?.(async (id) => (id === 'summary' ? 'You walked 4,200 steps.' : id !== 'late' && null));
});
afterEach(async () => {
  // A ring still under way could otherwise write to the table after it was cleared.
  await settle();
  await kept.write((rows) => rows.clear());
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // This also removes 'alarms-rung-until', which would hide earlier doses from a later test whose
  // writes fail.
  localStorage.clear();
  shown.length = 0;
  heard.length = 0;
});

const plan = (id: string, at: number, message = `pill ${id}`) =>
  medicationVoiceAlarm.scheduleWithNotification?.(id, message, at, 'Velmora', MEDICINE_CHANNEL);

test('a medicine planned for months ahead is one write, and each dose rings on its day, in one tab', async () => {
  await openTab();
  await openTab();
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  const planned = Array.from({ length: 120 }, (_, day) => plan(String(day), MORNING + HOUR + day * DAY));
  await settle();
  await Promise.all(planned);
  // All 120 changes were waiting before the table was read, so one turn applies them together. The
  // other tab looks too, but finds nothing due and writes nothing.
  expect(put).toHaveBeenCalledOnce();

  await pass(HOUR - 1000);
  expect(shown).toEqual([]);
  await pass(1000);
  expect(shown).toEqual(['pill 0']);
  expect(heard).toEqual([
    { voiceEventKey: 'onMedicationDue', voiceMessage: 'pill 0', voiceParams: '{"skipNotificationOutput":true}' },
  ]);
  // Dose 1 is due 25 hours after `MORNING`, exactly at the end of the last step. Both tabs wake
  // for it, but the first transaction takes it out of the table.
  for (let hour = 0; hour < 24; hour++) await pass(HOUR);
  expect(shown).toEqual(['pill 0', 'pill 1']);
});

test('what fell due while the app was closed is caught up in silence, even when the start plans it anew', async () => {
  i18next.language = 'en';
  const planned = [
    plan('1', MORNING + 5 * HOUR),
    medicationVoiceAlarm.scheduleWithNotification?.('41000', 'Drink', MORNING + HOUR, 'Velmora', 'velmora-voice'),
  ];
  i18next.language = 'tr';
  planned.push(plan('2', MORNING + 6 * HOUR, 'ilaç'));
  i18next.language = 'en'; // as at each start, until the chosen language is there
  await settle();
  await Promise.all(planned);
  // Setting the time fires no timer, which is how a closed app misses its alarms. It is now 15:00.
  vi.setSystemTime(MORNING + 7 * HOUR);
  // The new alarm reuses the id of one that is already due. Due alarms are taken out before
  // changes are applied, so neither this cancel nor the new plan swallows the 09:00 notice.
  void medicationVoiceAlarm.cancel?.('41000');
  void medicationVoiceAlarm.scheduleWithNotification?.(
    '41000',
    'Drink',
    MORNING + 8 * HOUR,
    'Velmora',
    'velmora-voice',
  );
  await openTab();
  expect(shown.sort()).toEqual(['14:00 · ilaç', '13:00 · pill 1', '09:00 · Drink'].sort());
  expect(heard).toEqual([]);
  await pass(HOUR);
  expect(shown.at(-1)).toBe('Drink');
  expect(heard).toMatchObject([{ voiceEventKey: 'onWaterReminderNeeded' }]);
});

test('a scheduled notice reads as composed at that moment, and one that is dropped or cancelled stays away', async () => {
  await openTab();
  const notice = { channelId: 'velmora-voice', title: 'Velmora', message: 'old', at: MORNING + MINUTE };
  void notifications.schedule?.({ ...notice, id: 'summary', userInfo: { voiceEventKey: 'onMorningSummaryReady' } });
  void notifications.schedule?.({ ...notice, id: 'late', message: 'yesterday' });
  void notifications.schedule?.({ ...notice, id: 'gone' });
  void notifications.cancelScheduled?.('gone');
  await settle();
  await pass(MINUTE);
  await pass(2 * MINUTE); // nor is it tried again
  // For 'late' the `false` skips the telling, yet the alarm is still forgotten. 'gone' had left
  // the table before it was due.
  expect(shown).toEqual(['You walked 4,200 steps.']);
  expect(heard).toMatchObject([{ voiceEventKey: 'onMorningSummaryReady', voiceMessage: 'You walked 4,200 steps.' }]);
});

test('a dose that falls due while its user is signed out rings when they are back', async () => {
  await openTab();
  void plan('1', MORNING + MINUTE);
  void medicationVoiceAlarm.reconcile?.([]);
  await pass(5 * MINUTE);
  expect(shown).toEqual([]);
  void medicationVoiceAlarm.reconcile?.(['1']);
  await settle();
  // By now the dose is four minutes late, so the match leaves room for a time in front of the
  // message.
  expect(shown).toEqual([expect.stringContaining('pill 1')]);
});

test('a medicine that no notice can show stands in a dialog', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await openTab();
  FakeNotification.permission = 'denied';
  void plan('1', MORNING + MINUTE);
  await settle();
  await pass(MINUTE);
  // Restored before the assertion, because `afterEach` does not reset this field and a failure
  // here would leave it denied for later tests.
  FakeNotification.permission = 'granted';
  expect(document.querySelector('dialog')?.textContent).toContain('pill 1');
  document.querySelector('dialog button')?.dispatchEvent(new MouseEvent('click'));
});

test.each([
  { method: 'put', why: 'a full phone, which can note nothing,' },
  { method: 'get', why: 'a table that cannot be read for a moment' },
] as const)('$why still rings each dose once', async ({ method }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await openTab();
  await Promise.all([plan('1', MORNING + MINUTE), plan('2', MORNING + 10 * MINUTE)]);
  // With `put` broken, the due dose is known but cannot be removed, so each retry finds it again
  // and the mark in `localStorage` keeps it quiet. With `get` broken, nothing is known to be due
  // until a retry a minute later.
  const broken = vi.spyOn(IDBObjectStore.prototype, method).mockImplementation(() => {
    throw new DOMException('Not now.', 'QuotaExceededError');
  });
  await pass(MINUTE);
  if (method === 'get') broken.mockRestore();
  // Together with the minute before, this reaches 8:13, past the second dose at 8:10 and several
  // retries.
  for (let minute = 0; minute < 12; minute++) await pass(MINUTE);
  expect(shown).toEqual(['pill 1', 'pill 2']);
});
