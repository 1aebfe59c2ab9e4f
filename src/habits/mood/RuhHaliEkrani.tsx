import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { MoodChart } from '../../ui/charts/MoodChart.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { MOOD_EMOJIS, MOOD_IDS, type MoodId, type MoodSummary } from './moodRules.ts';
import css from './RuhHaliEkrani.module.css';
import { useMoodJournal } from './useMoodJournal.ts';

function MonthCard({ summary: { daily, totals, topMood } }: { summary: MoodSummary }) {
  const { t } = useTranslation();
  const title = t('profileScreen.monthMood');
  if (daily.length === 0) {
    return (
      <SectionCard title={title}>
        <EmptyState picture="🧠" text={t('profileScreen.noMood')} />
      </SectionCard>
    );
  }
  const nameOf = (id: MoodId) => t(`mood.options.${id}`);
  // U+FE0F asks for the coloured emoji where the text font has a plain one.
  const withEmoji = (id: MoodId) => `${MOOD_EMOJIS[id]}\uFE0F ${nameOf(id)}`;
  const days = daily.map(({ day, count, primaryMood: id }) => ({
    day,
    count,
    ...(id && { emoji: MOOD_EMOJIS[id], name: nameOf(id) }),
  }));
  return (
    <SectionCard title={title} hint={t('profileDetail.mood.monthlyInfo')}>
      <MoodChart days={days} label={title} />
      <StatusLine>{t('app.mood.overall', { mood: topMood ? withEmoji(topMood) : UNKNOWN })}</StatusLine>
      <ValueRows>
        {totals.map(({ key, count }) => (
          <ValueRow key={key} label={withEmoji(key)} value={t('app.mood.times', { value: formatNumber(count) })} />
        ))}
      </ValueRows>
    </SectionCard>
  );
}

/** Today's moods, and those of the month. */
export default function RuhHaliEkrani() {
  const { t } = useTranslation();
  const journal = useMoodJournal();
  if (!journal.summary) return <PendingState page of={journal.status} />;
  return (
    <ScreenBody eyebrow={t('profileDetail.mood.eyebrow')} title={t('mood.question')} subtitle={t('mood.subtitle')}>
      <SectionCard>
        <fieldset disabled={journal.isSaving}>
          <legend className={css.hint}>{t('profileScreen.multiSelectMood')}</legend>
          <div className={css.moods}>
            {MOOD_IDS.map((id) => (
              <label key={id} className={css.mood}>
                <input type="checkbox" checked={journal.selected.includes(id)} onChange={() => journal.toggle(id)} />
                <span className={css.emoji} aria-hidden="true">
                  {MOOD_EMOJIS[id]}
                </span>
                {t(`mood.options.${id}`)}
              </label>
            ))}
          </div>
        </fieldset>
        <RaisedButton
          disabled={!journal.isChanged}
          busy={journal.isSaving}
          busyLabel={t('profileScreen.saving')}
          onClick={journal.save}
        >
          {t('common.save')}
        </RaisedButton>
      </SectionCard>
      <MonthCard summary={journal.summary} />
    </ScreenBody>
  );
}
