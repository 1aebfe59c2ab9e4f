/*
 * Shows the reminder settings as two pickers with a sentence below that sums them up. Nothing is
 * stored here: a choice goes to the parent as a change, and the card shows it once the settings
 * come back changed. An interval of 0 means that reminders are off; it switches the sentence and
 * hides ReminderLimits, while the start hour can still be chosen.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import type { WaterReminderSettings } from '../../device/reminders/waterReminders.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { MenuPicker } from '../../ui/pickers/MenuPicker.tsx';
import { WheelPicker } from '../../ui/pickers/WheelPicker.tsx';
import { formatHourLabel } from './waterRules.ts';

/**
 * The card is memoised, so it skips a render only while both props keep their identity.
 */
interface ReminderCardProps {
  settings: WaterReminderSettings;
  /**
   * Gets just the field that was changed, such as intervalHours: 2, so the receiver has to merge
   * it into the settings it holds.
   */
  onChange: (changes: Partial<WaterReminderSettings>) => void;
}

/** How often the phone reminds of water, and from which hour on. */
export const ReminderCard = memo(function ReminderCard({ settings, onChange }: ReminderCardProps) {
  const { t } = useTranslation();
  const { intervalHours, startHour } = settings;
  return (
    <SectionCard title={t('waterAnim.reminderTitle')} hint={t('waterAnim.reminderBody')}>
      <ReminderIntervalPicker value={intervalHours} onChange={(hours) => onChange({ intervalHours: hours })} />
      <ReminderHourPicker value={startHour} onChange={(hour) => onChange({ startHour: hour })} />
      <p role="status">
        {intervalHours === 0
          ? t('waterAnim.reminderDisabled')
          : t('waterAnim.reminderSummary', { startHour: formatHourLabel(startHour), interval: intervalHours })}
      </p>
      {intervalHours > 0 && <ReminderLimits />}
    </SectionCard>
  );
});

/**
 * Taken from the settings type, so that the compiler checks the menu's options against the values
 * the settings allow.
 */
type Interval = WaterReminderSettings['intervalHours'];

function ReminderIntervalPicker({ value, onChange }: { value: Interval; onChange: (hours: Interval) => void }) {
  const { t } = useTranslation();
  return (
    <MenuPicker<Interval>
      caption={t('waterAnim.reminderTitle')}
      hint={t('waterAnim.reminderPickerHint')}
      subtitle={t('waterAnim.reminderModalSubtitle')}
      options={[
        { value: 1, label: t('waterAnim.reminderOptionHourly') },
        { value: 2, label: t('waterAnim.reminderOptionEvery2Hours') },
        { value: 3, label: t('waterAnim.reminderOptionEvery3Hours') },
        { value: 0, label: t('waterAnim.reminderOptionOff') },
      ]}
      selected={value}
      onSelect={onChange}
    />
  );
}

/**
 * The position of a row is its hour, 0 to 23, so the wheel's index serves as the hour without
 * conversion. Dropping or reordering rows would break that.
 */
const HOURS = Array.from({ length: 24 }, (_, hour) => formatHourLabel(hour));

function ReminderHourPicker({ value, onChange }: { value: number; onChange: (hour: number) => void }) {
  const { t } = useTranslation();
  // The wheel reports a list of row positions, one for its single wheel; should it be empty, the
  // current hour is kept.
  return (
    <WheelPicker
      caption={t('waterAnim.dayStartTitle')}
      value={formatHourLabel(value)}
      hint={t('waterAnim.dayStartHint')}
      subtitle={t('waterAnim.dayStartModalSubtitle')}
      wheels={[{ rows: HOURS, selected: value }]}
      rowHeight={46}
      viewport={240}
      onSelect={([hour = value]) => onChange(hour)}
    />
  );
}
