import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { faultyStore, phoneIsFull } from '../../phone/testing.ts';
import { aSound, chunksOf, toBase64 } from './testing.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

let texts: Map<string, string>;
let isFull: boolean;

/** A freshly loaded page on the same stored data. */
async function openPage() {
  vi.clearAllTimers();
  vi.resetModules();
  const { phone } = await import('../../phone/index.ts');
  const listeners = new Set<(chunk: string) => void>();
  const recorder = {
    configure() {},
    start: vi.fn(async () => {}),
    stop: vi.fn(async () => ''),
    onChunk(listener: (chunk: string) => void) {
      listeners.add(listener);
      return { remove: () => void listeners.delete(listener) };
    },
  };
  const foreground = { start: vi.fn(async () => true), stop: vi.fn(async () => true) };
  const request = vi.fn(async () => 'granted');
  const alert = vi.fn();
  const toast = vi.fn();
  Object.assign(phone, {
    store: faultyStore((operation) => (isFull && operation === 'write' ? phoneIsFull() : undefined), texts),
    network: { isConnected: async () => false },
    permissions: { request },
    dialogs: { alert },
    toasts: { show: toast },
    recorder,
    VelmoraSleepTrackingForeground: foreground,
  });
  vi.doMock('../../core/i18n/i18n.ts', () => ({
    i18n: { t: (key: string) => key, on() {} },
    textsReady: async () => {},
  }));
  async function snore(seconds: number) {
    for (const chunk of chunksOf(aSound(seconds))) {
      vi.advanceTimersByTime(100);
      for (const listener of listeners) listener(toBase64(chunk));
    }
    await vi.advanceTimersByTimeAsync(0);
  }
  return {
    ...(await import('./nightRecording.ts')),
    ...(await import('../../core/records/sleep/sleep.ts')),
    ...(await import('../../core/records/sleep/sleepDraft.ts')),
    ...(await import('../../core/records/testing.ts')),
    ...(await import('../../core/session/signOuts.ts')),
    ...(await import('../../device/voice/VoiceNotificationService.ts')),
    ...(await import('../../device/testing.ts')),
    ...{ recorder, foreground, request, alert, toast, snore },
  };
}

function signIn() {
  texts.set('userId', '7').set('userEmail', 'deniz@example.com').set('user-token', 'token');
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-09T23:00') });
  texts = new Map();
  isFull = false;
});
afterEach(() => void vi.useRealTimers());

test('a running night is not recovered; after a closed page its draft is, with the open segment', async () => {
  const page = await openPage();
  await Promise.all([page.startNight(), page.startNight()]);
  await page.snore(70);
  await page.recoverInterruptedSleepSession();
  expect(page.recorder.start).toHaveBeenCalledOnce();
  expect(page.foreground.stop).not.toHaveBeenCalled();
  expect(await page.getLocalSleepSessions('0')).toEqual([]);

  const draft = await page.getSessionDraft();
  vi.setSystemTime(new Date('2026-03-10T07:00'));
  const next = await openPage();
  await next.recoverInterruptedSleepSession();
  expect(next.getNightState().status).toBe('recovered');
  expect(next.toast).toHaveBeenCalledWith('sleepTracking.recoveredStatus', 'long');
  expect(await next.getLocalSleepSessions('0')).toMatchObject([
    { endedAt: draft?.updatedAt, snoreCount: 1, sleepScore: 0 },
  ]);
  expect(await next.getSessionDraft()).toBeNull();
});

test('a microphone that falls silent is reported, and what was heard is saved even if the recorder fails to stop', async () => {
  const page = await openPage();
  await page.startNight();
  await page.snore(36);
  await vi.advanceTimersByTimeAsync(600_000);
  expect(page.getNightState()).toMatchObject({ status: 'unheard', level: null });
  page.recorder.stop.mockRejectedValue(new Error('stuck'));
  await page.stopNight();
  expect(await page.getLocalSleepSessions('0')).toMatchObject([
    { totalDurationMinutes: 0.6, snoreCount: 1, sleepScore: 0 },
  ]);
  expect(page.alert.mock.lastCall?.[0]).toBe('sleepTracking.stopFailedTitle');
  expect(page.foreground.stop).toHaveBeenCalled();
});

test('beside somebody who sleeps by day, only what is critical is spoken', async () => {
  const page = await openPage();
  page.aSpeechEngine();
  const { VoiceNotificationService: coach } = page;
  vi.setSystemTime(new Date('2026-03-10T08:00'));
  await page.startNight();
  expect(await coach.emit('onMorningSummaryReady')).toBe(false);
  expect(await coach.playUnaskedMessage('Your friend walked.')).toBe(false);
  expect(await coach.emit('onMedicationDue', { medicationName: 'Concor' })).toBe(true);
  await page.stopNight();
  expect(await coach.emit('onMorningSummaryReady')).toBe(true);
});

test('a night that nobody stopped ends with its last sound, not with the first one of the evening', async () => {
  const page = await openPage();
  await page.startNight();
  await page.snore(6);
  for (const time of ['2026-03-10T07:00', '2026-03-10T18:00']) {
    vi.setSystemTime(new Date(time)); // the page was frozen until then
    await page.snore(6);
  }
  await vi.waitFor(() => expect(page.getNightState().status).toBe('saved'), { timeout: 20_000 });
  expect(await page.getLocalSleepSessions('0')).toMatchObject([
    { endedAt: new Date('2026-03-10T07:00:06').getTime(), totalDurationMinutes: 0.2 },
  ]);
  expect(page.recorder.stop).toHaveBeenCalledOnce();
});

test('each failed start says why and leaves nothing running; two seconds are no night', async () => {
  const page = await openPage();
  page.request.mockResolvedValueOnce('never_ask_again');
  page.foreground.start.mockResolvedValueOnce(false);
  page.recorder.start.mockRejectedValueOnce(new Error('no sound'));
  for (const name of ['permissionDenied', 'foregroundStartFailed', 'startFailed']) {
    await page.startNight();
    expect(page.alert.mock.lastCall?.[0]).toBe(`sleepTracking.${name}Title`);
    expect(page.getNightState().running).toBeUndefined();
  }
  expect(page.foreground.stop).toHaveBeenCalledOnce();
  await page.startNight();
  await page.snore(2);
  await page.stopNight();
  expect(page.getNightState().status).toBe('tooShort');
  expect(await page.getLocalSleepSessions('0')).toEqual([]);
});

test('a full phone keeps the night and its draft, starts no other over it, and saves it once there is room', async () => {
  const page = await openPage();
  await page.startNight();
  await page.snore(6);
  isFull = true;
  await page.snore(72);
  await page.stopNight();
  await page.startNight();
  expect(page.getNightState().status).toBe('unsaved');
  expect(await page.getSessionDraft()).not.toBeNull();
  isFull = false;
  await page.recoverInterruptedSleepSession();
  expect(page.getNightState().status).toBe('saved');
  expect(await page.getLocalSleepSessions('0')).toMatchObject([{ totalDurationMinutes: 1.3 }]);
});

test('a demo night ends, and stays in the demo, when somebody signs in whose account is not new', async () => {
  const page = await openPage();
  await page.startNight();
  await page.snore(72);
  signIn();
  page.noteUserChange();
  await vi.waitFor(() => expect(page.getNightState().status).toBe('saved'), { timeout: 20_000 });
  expect(await page.getLocalSleepSessions('0')).toMatchObject([{ totalDurationMinutes: 1.2 }]);
});

test('a demo night goes to a new account that signs in during it, and from a full phone straight to the backend', async () => {
  const page = await openPage();
  await page.startNight();
  signIn();
  texts.set('VE_TAKE_OVER', '0>7');
  page.noteUserChange();
  await vi.waitFor(() => expect(page.getNightState().userId).toBe('7'), { timeout: 20_000 });
  await page.snore(6);
  const sent = page.startBackend();
  isFull = true;
  await page.stopNight();
  expect(page.getNightState().status).toBe('sentOnly');
  expect(sent).toMatchObject([{ path: '/endpoints/sleep_session.php?action=save', body: { userId: '7' } }]);
});

test('a sign-out in another tab ends the night and saves it for its user', async () => {
  signIn();
  const page = await openPage();
  await page.startNight();
  await page.snore(72);
  for (const key of ['userId', 'userEmail', 'userName', 'user-token', 'user-info']) texts.delete(key);
  page.noteUserChange();
  await vi.waitFor(() => expect(page.getNightState().status).toBe('saved'), { timeout: 20_000 });
  expect(await page.getLocalSleepSessions('7')).toMatchObject([{ totalDurationMinutes: 1.2 }]);
});
