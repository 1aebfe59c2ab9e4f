import { useTranslation } from 'react-i18next';
import type { WaterReminderSettings } from '../../device/reminders/waterReminders.ts';
import { phone } from '../../phone/index.ts';
import { MenuPicker } from '../../ui/MenuPicker.tsx';
import { RaisedButton } from '../../ui/RaisedButton.tsx';
import { SectionCard } from '../../ui/SectionCard.tsx';
import { WheelPicker } from '../../ui/WheelPicker.tsx';
import css from './ReminderCard.module.css';
import { formatHourLabel } from './waterRules.ts';

interface ReminderCardProps {
  settings: WaterReminderSettings;
  /** Whether the phone lets the app show notices. */
  canRemind: boolean;
  onChange: (changes: Partial<WaterReminderSettings>) => void;
}

/** How often the phone reminds of water, and from which hour on. */
export function ReminderCard({ settings, canRemind, onChange }: ReminderCardProps) {
  const { t } = useTranslation();
  const { intervalHours, startHour } = settings;
  return (
    <SectionCard title={t('waterAnim.reminderTitle')} hint={t('waterAnim.reminderBody')}>
      <ReminderIntervalPicker value={intervalHours} onChange={(hours) => onChange({ intervalHours: hours })} />
      <ReminderHourPicker value={startHour} onChange={(hour) => onChange({ startHour: hour })} />
      <div role="status">
        {intervalHours === 0
          ? t('waterAnim.reminderDisabled')
          : t('waterAnim.reminderSummary', { startHour: formatHourLabel(startHour), interval: intervalHours })}
      </div>
      {intervalHours > 0 && <ReminderLimits canRemind={canRemind} />}
    </SectionCard>
  );
}

/** What keeps the reminders from being seen or heard on this phone. */
function ReminderLimits({ canRemind }: { canRemind: boolean }) {
  const { t } = useTranslation();
  if (canRemind) {
    return phone.MedicationVoiceAlarm?.onlyWhileOpen && <p className={css.limit}>{t('app.reminders.onlyWhileOpen')}</p>;
  }
  return (
    <div className={css.blocked}>
      <p>{t('app.reminders.blocked')}</p>
      <RaisedButton small look="soft" tone="light" onClick={() => phone.systemPages.openAppSettings()}>
        {t('app.reminders.allow')}
      </RaisedButton>
    </div>
  );
}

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

const HOURS = Array.from({ length: 24 }, (_, hour) => formatHourLabel(hour));

function ReminderHourPicker({ value, onChange }: { value: number; onChange: (hour: number) => void }) {
  const { t } = useTranslation();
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
