import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { MOOD_EMOJIS, MOOD_IDS, type MoodId, type MoodSummary } from '../../core/records/habits/moodRules.ts';
import { MoodChart } from '../charts/MoodChart.tsx';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { EmptyState } from '../layout/EmptyState.tsx';
import { SectionCard } from '../layout/SectionCard.tsx';
import { StatusLine } from '../layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../layout/ValueRows.tsx';
import css from './MoodCards.module.css';
import type { useMoodJournal } from './useMoodJournal.ts';

/** The month's moods, day by day and by how often each was recorded. */
export function RuhHaliOzeti({ summary: { daily, totals, topMood } }: { summary: MoodSummary }) {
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

/** Today's moods as tiles, with their save button. It belongs in a `SectionCard`. */
export function MoodPicker({ journal }: { journal: ReturnType<typeof useMoodJournal> }) {
  const { t } = useTranslation();
  return (
    <>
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
    </>
  );
}
