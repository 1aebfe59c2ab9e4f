import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import { formatDay, formatNumber, joined, UNKNOWN } from '../../core/i18n/format.ts';
import type { BreathMonthlyStats, BreathReminderSettings } from '../../core/records/habits/breathSessions.ts';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './breath.module.css';

export function MonthCard({ stats, routineMinutes }: { stats: BreathMonthlyStats; routineMinutes: number }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('breath.monthlyTitle')} hint={t('breath.monthlySubtitle')}>
      <Figures>
        <Figure label={t('breath.monthlyCompletedDays')} value={formatNumber(stats.completedDays)} highlight />
        <Figure label={t('breath.monthlyRemainingDays')} value={formatNumber(stats.remainingDays)} />
        <Figure label={t('breath.monthlySessionMinutes')} value={formatNumber(routineMinutes)} />
      </Figures>
      <ol className={css.days}>
        {stats.points.map(({ dayKey, completed, sessionCount }) => (
          <li key={dayKey} className={clsx(completed && css.completed)}>
            {formatDay(dayKey)}
            <b>{completed ? joined(`${formatNumber(sessionCount)}×`) : UNKNOWN}</b>
          </li>
        ))}
      </ol>
    </SectionCard>
  );
}

interface ReminderCardProps {
  reminder: BreathReminderSettings;
  onChoose: (enabled: boolean) => void;
}

export function ReminderCard({ reminder: { promptAnswered, enabled }, onChoose }: ReminderCardProps) {
  const { t } = useTranslation();
  if (!promptAnswered) {
    return (
      <SectionCard title={t('breath.reminderPromptTitle')} hint={t('breath.reminderPromptBody')}>
        <ButtonRow>
          <RaisedButton onClick={() => onChoose(true)}>{t('breath.reminderEnable')}</RaisedButton>
          <RaisedButton look="soft" tone="light" onClick={() => onChoose(false)}>
            {t('breath.reminderDisable')}
          </RaisedButton>
        </ButtonRow>
      </SectionCard>
    );
  }
  return (
    <SectionCard
      title={enabled ? t('breath.reminderEnabledTitle') : t('breath.reminderDisabledTitle')}
      hint={enabled ? t('breath.reminderEnabledBody') : t('breath.reminderDisabledBody')}
    >
      {enabled && <ReminderLimits limit="app.reminders.whenOpened" />}
      <RaisedButton look="soft" tone="light" onClick={() => onChoose(!enabled)}>
        {enabled ? t('breath.reminderTurnOff') : t('breath.reminderTurnOn')}
      </RaisedButton>
    </SectionCard>
  );
}
