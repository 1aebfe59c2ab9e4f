import { useTranslation } from 'react-i18next';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { MoodPicker, RuhHaliOzeti } from '../../ui/mood/MoodCards.tsx';
import { useMoodJournal } from '../../ui/mood/useMoodJournal.ts';

/** Today's moods, and those of the month. */
export default function RuhHaliEkrani() {
  const { t } = useTranslation();
  const journal = useMoodJournal();
  if (!journal.summary) return <PendingState page of={journal.status} />;
  return (
    <ScreenBody eyebrow={t('profileDetail.mood.eyebrow')} title={t('mood.question')} subtitle={t('mood.subtitle')}>
      <SectionCard>
        <MoodPicker journal={journal} />
      </SectionCard>
      <RuhHaliOzeti summary={journal.summary} />
    </ScreenBody>
  );
}
