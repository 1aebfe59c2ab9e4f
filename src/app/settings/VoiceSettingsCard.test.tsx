/*
 * Drives the voice settings card through its visible controls and compares the outcome with what
 * lies in the store. Each test starts from default settings and a phone that has not yet allowed
 * notifications. The cases cover accessibility, rapid changes, a store that refuses to write and a
 * phone without speech.
 */
import axe from 'axe-core';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/theme.css';
import { textsReady } from '../../core/i18n/i18n.ts';
import { VoiceSettingsManager } from '../../device/voice/index.ts';
import { DEFAULT_VOICE_SETTINGS, type VoiceSettings } from '../../device/voice/voiceSettings.ts';
import { phone } from '../../phone/index.ts';
import { VoiceSettingsCard } from './VoiceSettingsCard.tsx';

/**
 * Shared by the fake permission calls below: `request` sets it, and later `check` calls see the
 * result.
 */
let isAllowed = false;

beforeAll(textsReady);
beforeEach(async () => {
  isAllowed = false;
  phone.permissions = {
    ...phone.permissions,
    check: async () => isAllowed,
    async request() {
      isAllowed = true;
      return 'granted';
    },
  };
  // Must come before rendering, since the card reads its settings when it mounts.
  await VoiceSettingsManager.updateSettings(DEFAULT_VOICE_SETTINGS);
  await render(<VoiceSettingsCard />);
  // Until the settings are read there is only a placeholder. `tap` looks up its switches without
  // waiting, so they have to be there first.
  await expect.element(page.getByRole('switch', { name: 'Voice notifications on' })).toBeChecked();
});
// Puts the spied methods back, so that a store made to reject does not break the next test's
// setup.
afterEach(() => vi.restoreAllMocks());

const stored = async () => JSON.parse((await phone.store.get('VE_VOICE_SETTINGS')) ?? '{}') as VoiceSettings;
/**
 * Clicks the elements directly with no pause between them, so later changes arrive while earlier
 * ones may still be on their way to the store.
 */
const tap = (...names: string[]) => {
  for (const name of names) (page.getByRole('switch', { name }).element() as HTMLElement).click();
};

test('can be used by everybody', async () => {
  const { violations } = await axe.run(document.body, {
    resultTypes: ['violations'],
    rules: { region: { enabled: false } },
  });
  // Turns each violation into its rule and the HTML concerned, so a failure names the culprit.
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`)).toEqual([]);
});

test('tells what keeps reminders from ringing on this phone', async () => {
  await page.getByRole('button', { name: 'Allow notifications' }).click();
  await expect.element(page.getByText(/reminders ring only while Velmora is open/)).toBeVisible();
});

test('quick changes add up, and steps stop at their bounds', async () => {
  tap('Read water reminders aloud', 'Workout voice coach', 'Morning summary');
  // The speech rate comes first on the card and the volume second. Twelve steps of 0.1 are more
  // than the eight that lead from 1 down to 0.2, so the volume must stop at its lower bound.
  const [slower, quieter] = page.getByRole('button', { name: 'Less' }).elements() as HTMLElement[];
  for (let i = 0; i < 2; i += 1) slower?.click();
  for (let i = 0; i < 12; i += 1) quieter?.click();
  await page.getByRole('button', { name: 'App language' }).click();
  await page.getByRole('button', { name: /^Quiet from/ }).click();
  // Both wheels contain a 21 and a 15. `first` picks the hour and `last` the minute, which gives
  // 21:15.
  await page.getByRole('option', { name: '21' }).first().click();
  await page.getByRole('option', { name: '15' }).last().click();
  await page.getByRole('button', { name: 'Select' }).click();
  await expect.poll(stored).toEqual({
    ...DEFAULT_VOICE_SETTINGS,
    categories: { ...DEFAULT_VOICE_SETTINGS.categories, water: false, activity: false },
    morningSummaryEnabled: false,
    speechRate: 0.3,
    volume: 0.2,
    languageMode: 'auto',
    quietHours: { start: '21:15', end: '07:00' },
  });
  await expect.element(page.getByText('20%')).toBeVisible();
  expect(page.getByRole('switch', { name: 'Workout voice coach' }).element()).not.toBeChecked();
});

test('a change that cannot be stored is not shown as made', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Lets the write itself fail, so the switch has to return to what the store still holds.
  vi.spyOn(phone.store, 'change').mockRejectedValue(new Error('full'));
  tap('Voice notifications on');
  await expect.element(page.getByRole('switch', { name: 'Voice notifications on' })).toBeChecked();
  expect((await stored()).enabled).toBe(true);
});

test('says so when the phone cannot speak', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const alert = vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  const { speech } = phone;
  phone.speech = undefined;
  await page.getByRole('button', { name: 'Play a test voice' }).click();
  await expect.poll(() => alert.mock.calls).toEqual([['Velmora', 'The test voice could not be played.']]);
  // `speech` was replaced by plain assignment, which `restoreAllMocks` does not undo.
  phone.speech = speech;
});
