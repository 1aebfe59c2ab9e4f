/*
 * Draws the controls for the voice settings and turns each use of them into a change for
 * `useVoiceSettings`, which shows and stores it. The tables below pair a setting's value or field
 * with the name of its text, and small helpers turn these pairs into chips and switches. The card
 * holds no settings of its own, so what it displays comes from the hook and goes back there
 * through `persist`.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPercent } from '../../core/i18n/format.ts';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import { VoiceNotificationService } from '../../device/voice/index.ts';
import { normalizeQuietHours, type VoiceSettings } from '../../device/voice/voiceSettings.ts';
import { phone } from '../../phone/index.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Stepper } from '../../ui/forms/Stepper.tsx';
import { SwitchRow } from '../../ui/forms/SwitchRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { WheelPicker } from '../../ui/pickers/WheelPicker.tsx';
import { useVoiceSettings } from './useVoiceSettings.ts';
import css from './VoiceSettingsCard.module.css';

/**
 * Each pair is a stored value and the last part of its text key. `as const` keeps the literal
 * types, so the chips can hand back only values that the setting accepts.
 */
const MODES = [
  ['notification_only', 'modeNotificationOnly'],
  ['voice_only', 'modeVoiceOnly'],
  ['notification_and_voice', 'modeNotificationAndVoice'],
  ['off', 'modeOff'],
] as const;
const VOICE_TYPES = [
  ['default', 'voiceTypeDefault'],
  ['female', 'voiceTypeFemale'],
  ['male', 'voiceTypeMale'],
  ['neutral', 'voiceTypeNeutral'],
] as const;
/**
 * These are keys inside `settings.categories`, not fields of the settings themselves. `persist`
 * merges only the top level, so a change has to copy the other categories along or they would be
 * lost.
 */
const CATEGORIES = [
  ['activity', 'activityCoachEnabled'],
  ['water', 'waterEnabled'],
  ['medication', 'medicationEnabled'],
  ['badge', 'badgeEnabled'],
  ['leaderboard', 'leaderboardEnabled'],
] as const;
/**
 * Fields at the top level of the settings, as in `LIMITS` below, so `switchOf` can handle them
 * directly.
 */
const SUMMARIES = [
  ['morningSummaryEnabled', 'morningSummary'],
  ['eveningSummaryEnabled', 'eveningSummary'],
] as const;
const LIMITS = [
  ['criticalOnly', 'criticalOnly'],
  ['appOpenOnly', 'appOpenOnly'],
  ['headphonePriority', 'headphonePriority'],
] as const;
/**
 * The position in the list equals the number: `HOURS[7]` is `07`, and looking up `07` gives 7. The
 * wheels rely on this in both directions.
 */
const upTo = (count: number) => Array.from({ length: count }, (_, i) => String(i).padStart(2, '0'));
const HOURS = upTo(24);
const MINUTES = upTo(60);

/** The value one step up or down, without the crumbs of binary fractions. */
const step = (value: number, by: number, highest: number) =>
  Math.min(highest, Math.max(0.2, Math.round((value + by) * 100) / 100));

const Group = ({ children }: { children: ReactNode }) => <div className={css.group}>{children}</div>;

/** How the spoken coach and its notices behave. Holds its place while the settings are read, and shows nothing without. */
export function VoiceSettingsCard() {
  const { t } = useTranslation();
  // `persist` takes a function because `settings` is fixed for the length of a render. Two quick
  // taps on a rate of 0.5 lead to 0.4 and then 0.3; computed from `settings`, both could give 0.4.
  const { settings, persist } = useVoiceSettings();
  // `undefined` and `null` mean different things here: still reading, and could not be read. The
  // order of these two checks keeps them apart, and below them `settings` is sure to be there.
  if (settings === undefined) return <div className={css.reading} />;
  if (!settings) return null;

  const text = (name: string) => t(`settings.voice.${name}`);
  // The comma in `<T,>` is needed in a TSX file, where `<T>` alone would be read as a tag.
  const chips = <T,>(options: readonly (readonly [T, string])[]) =>
    options.map(([value, name]) => ({ value, label: text(name) }));
  // Fits only fields that hold a boolean. Comparing with `true` shows a missing value as off.
  const switchOf = ([field, name]: readonly [keyof VoiceSettings, string]) => (
    <SwitchRow
      key={field}
      label={text(name)}
      checked={settings[field] === true}
      onChange={(on) => persist(() => ({ [field]: on }))}
    />
  );
  // Used for display only. The stored hours stay as they are until one of the two fields is
  // changed.
  const hours = normalizeQuietHours(settings.quietHours);
  // The browser's own time field would follow the phone's language, not the app's: "10:00 PM" beside "22:00".
  const hourField = (end: 'start' | 'end', label: string) => {
    // Splits `22:00` into `22` and `00`, which select rows 22 and 0. On the way back the wheels
    // report row numbers: 21 and 15 become `21:15`. Only the chosen end is replaced, and the other
    // is taken from the latest settings.
    const [hour = '', minute = ''] = hours[end].split(':');
    return (
      <WheelPicker
        caption={t(label)}
        value={hours[end]}
        low
        wheels={[
          { label: t('app.dateTime.hour'), rows: HOURS, selected: HOURS.indexOf(hour) },
          { label: t('app.dateTime.minute'), rows: MINUTES, selected: MINUTES.indexOf(minute) },
        ]}
        onSelect={([h = 0, m = 0]) =>
          persist((current) => ({ quietHours: { ...current.quietHours, [end]: `${HOURS[h]}:${MINUTES[m]}` } }))
        }
      />
    );
  };
  // A failed test voice is answered with a dialog, so the rejection ends here.
  const playTest = () =>
    VoiceNotificationService.playTestVoice().catch(() => phone.dialogs.alert(t('common.appName'), text('testFailed')));

  // Turning the voice off hides only the reminder limits; the remaining controls stay usable. The
  // headphone switch depends on a device value read while rendering, so a newly connected
  // headphone shows up with the next render. Speech rate moves between 0.2 and 0.9 and volume
  // between 0.2 and 1: from 0.85, one step up gives 0.95, which is cut to 0.9. The language button
  // names the current mode, and a tap changes to the other.
  return (
    <SectionCard title={text('sectionTitle')} hint={text('sectionSubtitle')}>
      {switchOf(['enabled', 'enabled'])}
      {settings.enabled && <ReminderLimits />}
      <Group>
        <h3 className={css.title}>{text('notificationMode')}</h3>
        <ChoiceChips
          label={text('notificationMode')}
          chips={chips(MODES)}
          selected={settings.notificationMode}
          onSelect={(notificationMode) => persist(() => ({ notificationMode }))}
        />
      </Group>
      <Group>
        <div className={css.row}>
          <span>{text('languageMode')}</span>
          <RaisedButton
            small
            look="soft"
            tone="light"
            onClick={() => persist(({ languageMode }) => ({ languageMode: languageMode === 'auto' ? 'app' : 'auto' }))}
          >
            {text(settings.languageMode === 'auto' ? 'languageModeAuto' : 'languageModeApp')}
          </RaisedButton>
        </div>
        <Stepper
          label={text('speechRate')}
          value={formatNumber(settings.speechRate, { minimumFractionDigits: 1, maximumFractionDigits: 1 })}
          onLess={() => persist(({ speechRate }) => ({ speechRate: step(speechRate, -0.1, 0.9) }))}
          onMore={() => persist(({ speechRate }) => ({ speechRate: step(speechRate, 0.1, 0.9) }))}
        />
        <Stepper
          label={text('volume')}
          value={formatPercent(settings.volume)}
          onLess={() => persist(({ volume }) => ({ volume: step(volume, -0.1, 1) }))}
          onMore={() => persist(({ volume }) => ({ volume: step(volume, 0.1, 1) }))}
        />
      </Group>
      <Group>
        <h3 className={css.title}>{text('voiceType')}</h3>
        <ChoiceChips
          label={text('voiceType')}
          chips={chips(VOICE_TYPES)}
          selected={settings.voiceType}
          onSelect={(voiceType) => persist(() => ({ voiceType }))}
        />
      </Group>
      <Group>
        {CATEGORIES.map(([category, name]) => (
          <SwitchRow
            key={category}
            label={text(name)}
            checked={settings.categories[category] === true}
            onChange={(on) => persist(({ categories }) => ({ categories: { ...categories, [category]: on } }))}
          />
        ))}
      </Group>
      <Group>{SUMMARIES.map(switchOf)}</Group>
      <Group>
        {LIMITS.filter(([field]) => field !== 'headphonePriority' || phone.device.isHeadphonesConnected).map(switchOf)}
        {switchOf(['quietHoursEnabled', 'quietHoursEnabled'])}
        {hourField('start', 'app.voice.quietFrom')}
        {hourField('end', 'app.voice.quietUntil')}
      </Group>
      <RaisedButton wide look="soft" tone="light" onClick={playTest}>
        {text('testButton')}
      </RaisedButton>
    </SectionCard>
  );
}
