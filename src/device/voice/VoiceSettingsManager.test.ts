import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearAllStorage, setUserToken, startSession } from '../../core/session/session.ts';
import { noteUserChange } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { VoiceSettingsManager, VoiceSettingsStore } from './VoiceSettingsManager.ts';
import { VoiceAdminContentService } from './voiceMessages.ts';
import { DEFAULT_VOICE_SETTINGS, hashMessage, isQuietAt } from './voiceSettings.ts';

beforeEach(() => {
  phone.store = memoryStore();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  { hours: ['22:00', '07:00'], time: [21, 59], quiet: false },
  { hours: ['22:00', '07:00'], time: [22, 0], quiet: true },
  { hours: ['22:00', '07:00'], time: [6, 59], quiet: true },
  { hours: ['22:00', '07:00'], time: [7, 0], quiet: false },
  { hours: ['08:00', '12:00'], time: [8, 0], quiet: true },
  { hours: ['08:00', '12:00'], time: [12, 0], quiet: false },
  { hours: ['09:00', '09:00'], time: [9, 0], quiet: false },
  { hours: ['25:00', ''], time: [23, 0], quiet: true }, // no times: the default hours hold
])('from $hours.0 to $hours.1 it is quiet at $time: $quiet', ({ hours, time, quiet }) => {
  const settings = { ...DEFAULT_VOICE_SETTINGS, quietHours: { start: hours[0] ?? '', end: hours[1] ?? '' } };
  const date = new Date(2026, 4, 4, time[0], time[1]);
  expect(isQuietAt(settings, date)).toBe(quiet);
  expect(isQuietAt({ ...settings, quietHoursEnabled: false }, date)).toBe(false);
});

test('a message is known by the hash that older versions stored', () => {
  expect([hashMessage('abc'), hashMessage('')]).toEqual(['96354', '0']);
  expect(Number(hashMessage('x'.repeat(500)))).toBeLessThan(2 ** 32);
});

test('damaged settings count as absent, and the coach goes on', async () => {
  await phone.store.setMany([
    ['VE_VOICE_SETTINGS', '{"enabled":fal'],
    ['VE_VOICE_SPOKEN_CACHE', '{}'],
  ]);
  const store = new VoiceSettingsStore();
  expect(await store.init()).toEqual(DEFAULT_VOICE_SETTINGS);
  await store.recordSpoken('onLevelUp', '1');
  expect(await store.wasRecentlySpoken('onLevelUp', 60)).toBe(true);
});

test('a phone that cannot be read just now costs nobody their settings', async () => {
  await new VoiceSettingsStore().updateSettings({ enabled: false });
  const store = new VoiceSettingsStore();
  vi.spyOn(phone.store, 'change').mockRejectedValueOnce(new Error('busy'));
  await expect(store.init()).rejects.toThrow('busy');
  expect(await store.updateSettings({ volume: 0.4 })).toMatchObject({ enabled: false, volume: 0.4 });
});

test('who signs in again finds the coach as they left it, whoever has used the phone meanwhile', async () => {
  const signIn = async () => {
    await startSession({ id: '7', email: 'ece@mail.org', name: 'Ece' });
    await setUserToken('token');
    noteUserChange();
  };
  await signIn();
  await VoiceSettingsManager.updateSettings({ enabled: false });
  await clearAllStorage();
  noteUserChange();
  expect(await VoiceSettingsManager.init()).toMatchObject({ enabled: true });
  await signIn();
  expect(await VoiceSettingsManager.init()).toMatchObject({ enabled: false });
});

test('changes made at the same moment, or in another tab, add up', async () => {
  const [store, otherTab] = [new VoiceSettingsStore(), new VoiceSettingsStore()];
  await otherTab.init();
  await Promise.all([store.updateSettings({ volume: 0.5 }), store.updateSettings({ criticalOnly: true })]);
  expect(await otherTab.updateSettings({ categories: { ...DEFAULT_VOICE_SETTINGS.categories, water: false } })).toEqual(
    {
      ...DEFAULT_VOICE_SETTINGS,
      volume: 0.5,
      criticalOnly: true,
      categories: { ...DEFAULT_VOICE_SETTINGS.categories, water: false },
    },
  );
});

test('remembers the last 80 messages, each for as long as it is asked, and none from the future', async () => {
  vi.useFakeTimers({ now: 10_000_000 });
  const store = new VoiceSettingsStore();
  await store.recordSpoken('onWalkStarted', 'first', Date.now() - 3_599_000);
  await store.recordSpoken('onLevelUp', 'a', Date.now() - 3_600_000);
  await store.recordSpoken('onBadgeEarned', 'b', Date.now() + 1000);
  const known = () => ['onWalkStarted', 'onLevelUp', 'onBadgeEarned'].map((key) => store.hasSpoken(key, 3600));
  expect(known()).toEqual([true, false, false]);
  expect(store.hasSpoken('onWalkStarted', 3600, 'second')).toBe(false);

  for (let i = 0; i < 78; i += 1) await store.recordSpoken('onStepGoalReached', String(i));
  expect(known()).toEqual([false, false, false]);

  await store.clearSpokenCacheForEvents(['onStepGoalReached']);
  const afterRestart = new VoiceSettingsStore();
  expect(await afterRestart.wasRecentlySpoken('onStepGoalReached', 3600)).toBe(false);
});

test("an administrator's wording takes the place of the last one in that language", async () => {
  const store = new VoiceSettingsStore();
  const template = {
    eventKey: 'onLevelUp',
    languageCode: 'tr',
    messageTemplate: 'Seviye {level}',
    enabled: true,
  } as const;
  await store.saveAdminTemplate(template);
  await store.saveAdminTemplate({ ...template, languageCode: 'en', messageTemplate: 'Level {level}' });
  await store.saveAdminTemplate({ ...template, messageTemplate: '{level}. seviye' });
  const afterRestart = new VoiceSettingsStore();
  await afterRestart.init();
  expect(afterRestart.listAdminTemplates()).toHaveLength(2);
  expect(afterRestart.getTemplate('onLevelUp', 'tr')?.messageTemplate).toBe('{level}. seviye');
});

test("an administrator's wording of a summary also holds while figures are missing", async () => {
  const template = { eventKey: 'onMorningSummaryReady', languageCode: 'tr', enabled: true } as const;
  await VoiceAdminContentService.saveTemplate({ ...template, messageTemplate: 'Günaydın, {water} bardak' });
  expect(await VoiceAdminContentService.preview('onMorningSummaryReady', 'tr', { water: 2 })).toBe(
    'Günaydın, 2 bardak',
  );
});
