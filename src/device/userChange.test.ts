import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { i18n, textsReady } from '../core/i18n/i18n.ts';
import { startBackend } from '../core/records/testing.ts';
import { dropUserToken, getUserInfo, writeSessionKeys } from '../core/session/session.ts';
import { noteSignOut } from '../core/session/signOuts.ts';
import { phone } from '../phone/index.ts';
import { memoryStore } from '../phone/memoryStore.ts';
import { aNoticeBoard, aSpeechEngine } from './testing.ts';
import { hushDevice, silenceDevice, wakeDevice } from './userChange.ts';
import { ReminderEngine, VoiceNotificationService } from './voice/index.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

let engine: ReturnType<typeof aSpeechEngine>;
let notices: ReturnType<typeof aNoticeBoard>;

async function signIn(id: string) {
  await writeSessionKeys([
    ['user-token', `session of ${id}`],
    ['userId', id],
    ['userEmail', `${id}@mail.org`],
  ]);
  await getUserInfo();
  await phone.store.set('waterReminderIntervalHours', '1');
}

beforeAll(textsReady);
beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 15) });
  phone.store = memoryStore();
  phone.device = { uniqueId: async () => 'abc', appVersion: () => '1.2' };
  phone.push = {
    setAutoInit: async () => {},
    getToken: async () => 'token',
    deleteToken: async () => {},
    onTokenRefresh: () => ({ remove: () => {} }),
    onMessage: () => ({ remove: () => {} }),
  };
  engine = aSpeechEngine();
  notices = aNoticeBoard();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a sign-out leaves nothing that rings, is read aloud or shown; the next user has it all at once', async () => {
  const sent = startBackend();
  await signIn('7');
  await wakeDevice('7');
  notices.medicines = ['aspirin'];
  void VoiceNotificationService.emit('onLevelUp', { level: 2 });
  await vi.advanceTimersByTimeAsync(500); // being spoken
  void VoiceNotificationService.emit('onBadgeEarned', { badgeName: 'Star' });
  const planning = wakeDevice('7'); // a figure has just changed
  noteSignOut();
  await silenceDevice();
  await planning;
  await vi.advanceTimersByTimeAsync(5000);
  expect([notices.planned.size, notices.medicines, notices.shown, engine.heard]).toEqual([0, [], [], []]);

  await signIn('8');
  const message = i18n.t('app.session.medicinesSilent');
  await phone.notifications?.show?.({ channelId: '', title: '', message });
  await wakeDevice('8');
  await vi.advanceTimersByTimeAsync(0);
  expect(notices.shown).not.toContainEqual(expect.objectContaining({ message }));
  expect(notices.planned.size).toBe(48 + 2);
  const registered = sent.filter(({ path }) => path === '/api/push/register').map(({ body }) => body.userId);
  expect(registered.at(-1)).toBe('8');
});

test('on a phone that a new password has closed, medicines are all that is heard', async () => {
  startBackend();
  await signIn('7');
  await wakeDevice('7');
  notices.medicines = ['aspirin'];
  await dropUserToken('session of 7', true);
  await hushDevice();
  expect([notices.planned.size, notices.medicines]).toEqual([0, ['aspirin']]);

  void VoiceNotificationService.emit('onLevelUp', { level: 2 });
  void VoiceNotificationService.playImmediateMessage('You have walked 3 km.');
  void VoiceNotificationService.emit('onMedicationDue', { medicationName: 'Aspirin' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(engine.heard).toEqual([expect.stringContaining('Aspirin')]);
  expect(await ReminderEngine.composeNotice('voice-summary-morning')).toBe(false); // one that was already due
});
