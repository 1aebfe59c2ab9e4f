import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { noteSignOut } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { setAlarmOn } from '../alarmOnly.ts';
import { aNoticeBoard, aSpeechEngine } from '../testing.ts';
import { VoiceNotificationServiceImpl } from './VoiceNotificationService.ts';
import { VoiceSettingsManager } from './VoiceSettingsManager.ts';
import { VOICE_EVENT_DEFINITIONS, type VoiceEventKey, type VoiceEventParams } from './voiceEvents.ts';
import { DEFAULT_VOICE_SETTINGS, type VoiceSettings } from './voiceSettings.ts';

let engine: ReturnType<typeof aSpeechEngine>;
let notices: ReturnType<typeof aNoticeBoard>;
let coach: VoiceNotificationServiceImpl;

beforeAll(textsReady);
beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 12) });
  phone.store = memoryStore();
  phone.appState = { ...phone.appState, current: () => 'active' };
  engine = aSpeechEngine();
  notices = aNoticeBoard();
  await VoiceSettingsManager.updateSettings(DEFAULT_VOICE_SETTINGS);
  await VoiceSettingsManager.resetSpokenCache();
  coach = new VoiceNotificationServiceImpl();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
const textOf = (eventKey: VoiceEventKey, params: VoiceEventParams = {}) =>
  i18n.t(VOICE_EVENT_DEFINITIONS[eventKey].messageKey, { ...params });
const inBackground = () => {
  phone.appState = { ...phone.appState, current: () => 'background' };
};

describe('a burst of events', () => {
  test('is spoken by priority, each once and never one over another', async () => {
    void coach.emit('onBadgeEarned', { badgeName: 'Star' });
    void coach.emit('onWaterGoalStarted');
    void coach.emit('onStepGoalReached');
    void coach.emit('onStepGoalReached');
    void coach.emit('onBadgeEarned', { badgeName: 'Star' });
    await wait(20);
    expect(engine.heard).toEqual([
      textOf('onStepGoalReached'),
      textOf('onBadgeEarned', { badgeName: 'Star' }),
      textOf('onWaterGoalStarted'),
    ]);
    expect(engine.spokenOver).toEqual([]);
  });

  test('a medicine interrupts a long direct message instead of expiring behind it', async () => {
    await coach.playImmediateMessage('A long story. '.repeat(40));
    await wait(0.1);
    await coach.emit('onMedicationDue', { medicationName: 'Aspirin' });
    await wait(10);
    expect(engine.heard).toEqual([textOf('onMedicationDue', { medicationName: 'Aspirin' })]);
  });

  test('an unknown stored voice type counts as the default', async () => {
    await VoiceSettingsManager.updateSettings({ voiceType: 'robot' as never });
    expect(VoiceSettingsManager.getSettings().voiceType).toBe('default');
    expect(await coach.emit('onWaterGoalStarted')).toBe(true);
  });

  test('a medicine cuts off the rest, whose late end does not end it', async () => {
    void coach.emit('onBadgeEarned', { badgeName: 'Star' });
    void coach.emit('onWaterGoalStarted');
    await wait(0.5);
    void coach.emit('onMedicationDue', { medicationName: 'Aspirin' });
    await wait(20);
    expect(engine.heard).toEqual([textOf('onMedicationDue', { medicationName: 'Aspirin' })]);
    expect(engine.spokenOver).toEqual([]);
    expect(VoiceSettingsManager.hasSpoken('onMedicationDue', 60)).toBe(true);

    void coach.emit('onBadgeEarned', { badgeName: 'Star' }); // cut off, so it has not been spoken yet
    await wait(2);
    expect(engine.heard).toHaveLength(2);
  });

  test('all medicines of one hour are heard, however long the last one waits', async () => {
    const names = Array.from({ length: 20 }, (_, i) => `No. ${i + 1}`);
    for (const medicationName of names) void coach.emit('onMedicationDue', { medicationName });
    await wait(30);
    expect(engine.heard).toEqual(names.map((medicationName) => textOf('onMedicationDue', { medicationName })));
  });

  test("a screen's own message is heard out before the next event", async () => {
    void coach.emit('onBadgeEarned', { badgeName: 'Star' });
    await wait(0.5);
    await coach.playImmediateMessage('Your target is reached.');
    void coach.emit('onLevelUp', { level: 2 });
    await wait(5);
    expect(engine.heard).toEqual(['Your target is reached.', textOf('onLevelUp', { level: 2 })]);
    expect(engine.spokenOver).toEqual([]);
  });

  test('an engine that never reports an end holds nothing up', async () => {
    engine = aSpeechEngine({ isMute: true });
    void coach.emit('onStepGoalReached');
    void coach.emit('onLevelUp', { level: 2 });
    await wait(20);
    expect(engine.begun).toEqual([textOf('onStepGoalReached'), textOf('onLevelUp', { level: 2 })]);
    expect(engine.spokenOver).toEqual([]);
    expect(VoiceSettingsManager.hasSpoken('onStepGoalReached', 3600)).toBe(false);
  });
});

describe('during a fall alarm', () => {
  const WARNING = 'A fall was detected. Cancel now.';
  const aspirin = () => coach.emit('onMedicationDue', { medicationName: 'Aspirin' });
  const ASPIRIN = 'It is time for your medication. Please take Aspirin.';
  const STAR = 'You earned a new badge. Star is now yours.';
  afterEach(() => setAlarmOn(false));

  test.each<{ what: string; before?: () => unknown; meanwhile?: () => unknown; lasts?: number; heard: string[] }>([
    { what: 'a push', meanwhile: () => coach.playUnaskedMessage('Your friend walked.'), heard: [WARNING] },
    { what: 'a push under way', before: () => coach.playUnaskedMessage('Your friend walked.'), heard: [WARNING] },
    { what: 'a test of the voice', meanwhile: () => coach.playTestVoice(), heard: [WARNING] },
    { what: 'a screen that silences the coach', meanwhile: () => coach.stopAll(), heard: [WARNING] },
    { what: 'a due medicine', meanwhile: aspirin, heard: [WARNING, ASPIRIN] },
    { what: 'a medicine that was cut off', before: aspirin, heard: [WARNING, ASPIRIN] },
    { what: 'a badge', meanwhile: () => coach.emit('onBadgeEarned', { badgeName: 'Star' }), heard: [WARNING, STAR] },
    {
      what: 'an old badge',
      lasts: 60,
      meanwhile: () => coach.emit('onBadgeEarned', { badgeName: 'Star' }),
      heard: [WARNING],
    },
  ])('$what: $heard', async ({ before, meanwhile, lasts = 10, heard }) => {
    void before?.();
    await wait(0.5);
    setAlarmOn(true);
    await coach.playAlarmMessage(WARNING);
    await wait(0.5);
    void meanwhile?.();
    await wait(lasts);
    expect(engine.heard).toEqual(heard.filter((text) => text !== STAR));
    setAlarmOn(false);
    await coach.endAlarm();
    await wait(10);
    expect(engine.heard).toEqual(heard);
    expect(engine.spokenOver).toEqual([]);
  });

  test('its end cuts off the warning, and a medicine is heard out', async () => {
    setAlarmOn(true);
    await coach.playAlarmMessage(WARNING);
    await wait(0.5);
    void aspirin();
    await wait(0.1);
    setAlarmOn(false);
    await coach.endAlarm();
    await wait(0.5);
    await coach.endAlarm();
    await wait(5);
    expect(engine.heard).toEqual([ASPIRIN]);
  });
});

test('the same words are spoken again only after a while, other words at once', async () => {
  const walk = (distance: string) => coach.emit('onDistanceMilestoneReached', { distance });
  expect(await walk('500 m')).toBe(true);
  expect(await walk('500 m')).toBe(false); // the same moment reported twice
  await wait(2);
  expect(await walk('500 m')).toBe(false);
  expect(await walk('1 km')).toBe(false); // too soon after the last try
  await wait(2);
  expect(await walk('1 km')).toBe(true);
  await wait(45);
  expect(await walk('500 m')).toBe(true);
});

/** The events that the coach does not refuse. */
async function emitAll(): Promise<VoiceEventKey[]> {
  const spoken: VoiceEventKey[] = [];
  for (const key of Object.keys(VOICE_EVENT_DEFINITIONS) as VoiceEventKey[]) {
    if (await coach.emit(key)) spoken.push(key);
  }
  return spoken;
}

test('whoever wants critical alerts alone still hears of every medicine', async () => {
  await coach.updateSettings({ criticalOnly: true });
  expect(await emitAll()).toEqual(['onMedicationDue', 'onMedicationLate']);
});

test('at night only those events speak that must, and medicines are shown as well', async () => {
  vi.setSystemTime(new Date(2026, 4, 4, 23));
  expect(await emitAll()).toEqual([
    'onWalkStarted',
    'onMedicationDue',
    'onMedicationLate',
    'onStreakAtRisk',
    'onMorningSummaryReady',
    'onEveningSummaryReady',
  ]);
  expect(notices.shown.map(({ userInfo }) => userInfo?.voiceEventKey)).toEqual(['onMedicationDue', 'onMedicationLate']);
});

test.each([
  { settings: { enabled: false }, spoken: false, shown: 0, why: 'the coach is off' },
  { settings: { notificationMode: 'notification_only' }, spoken: false, shown: 1, why: 'notices alone are wanted' },
  { settings: { notificationMode: 'voice_only' }, spoken: true, shown: 0, why: 'the voice alone is wanted' },
  { settings: { appOpenOnly: true }, spoken: false, shown: 1, why: 'the voice is for the open app' },
  { settings: { headphonePriority: true }, spoken: false, shown: 1, why: 'no headphones are known of' },
  { settings: { criticalOnly: true }, spoken: false, shown: 0, why: 'a badge is not critical' },
  { settings: {}, spoken: true, shown: 1, why: 'nothing speaks against it' },
] as const)(
  'in the background a badge is spoken: $spoken, shown: $shown, as $why',
  async ({ settings, spoken, shown }) => {
    inBackground();
    await coach.updateSettings(settings);
    expect(await coach.emit('onBadgeEarned', { badgeName: 'Star' })).toBe(spoken);
    expect(notices.shown).toHaveLength(shown);
  },
);

test.each<{ what: string; changes: Partial<VoiceSettings>; heard: number }>([
  { what: 'off', changes: { enabled: false }, heard: 0 },
  { what: 'to notices alone', changes: { notificationMode: 'notification_only' }, heard: 0 },
  { what: 'faster and lower', changes: { speechRate: 0.8, volume: 0.5 }, heard: 1 },
])('of a coach that is set $what while it speaks, $heard message is heard to its end', async ({ changes, heard }) => {
  await coach.emit('onMedicationDue');
  await wait(0.5);
  await coach.updateSettings(changes);
  await wait(5);
  expect(engine.heard).toHaveLength(heard);
});

test('a summary has the time that its figures take, and an engine that never reports its end is not waited for long', async () => {
  engine = aSpeechEngine({ isMute: true });
  await coach.playImmediateMessage('ملخصك المسائي جاهز. خطوات اليوم: 12480، أكواب الماء: 12، الكيلومترات: 11.7.');
  void coach.emit('onLevelUp', { level: 2 });
  await wait(12.4); // as measured with a speech engine
  expect(engine.begun).toHaveLength(1);
  await wait(12.4);
  expect(engine.begun).toHaveLength(2);
});

describe('a notice that reaches the app', () => {
  const voiceParams = JSON.stringify({ medicationName: 'Aspirin' });

  test.each([
    { notice: { userInfo: { voiceEventKey: 'onMedicationDue', voiceParams } }, heard: /Aspirin/, why: 'an event' },
    {
      notice: { data: { voiceEventKey: 'onMedicationDue', voiceMessage: 'Take Ibuprofen.', voiceParams } },
      heard: /^Take Ibuprofen.$/,
      why: 'an event with words of its own',
    },
    { notice: { data: '{"voiceMessage":" Hello "}', userInfo: null }, heard: /^Hello$/, why: 'a message as JSON text' },
  ])('speaks $why and is not shown again', async ({ notice, heard }) => {
    inBackground();
    await coach.handleNotification(notice);
    await wait(5);
    expect(engine.heard).toEqual([expect.stringMatching(heard)]);
    expect(notices.shown).toEqual([]);
  });

  test.each([{ voiceEventKey: 'toString' }, { voiceEventKey: 'unknown', voiceMessage: 'x' }, { voiceParams }, {}])(
    'is silent when it carries %j',
    async (data) => {
      vi.spyOn(console, 'warn').mockReturnValue();
      await coach.handleNotification({ data });
      await wait(5);
      expect(engine.begun).toEqual([]);
    },
  );
});

test('after a sign-out nothing is spoken or shown that was on its way', async () => {
  inBackground();
  await coach.init();
  const emitted = coach.emit('onBadgeEarned', { badgeName: 'Star' });
  const immediate = coach.playImmediateMessage('Hello Ayşe');
  noteSignOut();
  expect(await Promise.all([emitted, immediate])).toEqual([false, false]);
  await wait(5);
  expect([engine.begun, notices.shown]).toEqual([[], []]);
});

test('the engine gets the language under a name that it knows, and keeps its own when it knows none', async () => {
  const languages: string[] = [];
  for (const language of ['no', 'tr', 'bn', 'en']) {
    vi.spyOn(i18n, 'language', 'get').mockReturnValue(language);
    await coach.applyLanguageSettings();
    languages.push(engine.language);
  }
  expect(languages).toEqual(['nb', 'tr-TR', 'tr-TR', 'en']);
});

test('a test message fails openly when the phone cannot speak', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const played = coach.playTestVoice();
  await wait(2);
  await expect(played).resolves.toBe(true);
  aSpeechEngine({ hasVoice: false });
  const failed = expect(coach.playTestVoice()).rejects.toThrow();
  await wait(2);
  await failed;
  phone.speech = undefined;
  await expect(coach.playTestVoice()).rejects.toThrow();
  expect(await coach.emit('onLevelUp', { level: 2 })).toBe(false);
});
