import { lazy, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { MoodPicker, RuhHaliOzeti } from '../../ui/mood/MoodCards.tsx';
import { useMoodJournal } from '../../ui/mood/useMoodJournal.ts';
import { UserCard } from './AccountCards.tsx';
import { HealthOverview, useHealthOverview } from './HealthOverview.tsx';

const LowerSections = lazy(() => import('./LowerSections.tsx'));

/** Everything about the user on one page. Each section loads its own data. */
export default function Profil() {
  const overview = useHealthOverview();
  return (
    <ScreenBody>
      <UserCard />
      <MoodSection />
      <HealthOverview status={overview} />
      {/* Their reads would compete with the day's figures. A boundary that stood before would hold these back, too. */}
      {!overview.isLoading && (
        <Suspense key={overview.user?.id}>
          <LowerSections userId={overview.user?.id} />
        </Suspense>
      )}
    </ScreenBody>
  );
}

function MoodSection() {
  const { t } = useTranslation();
  const journal = useMoodJournal();
  return (
    <>
      <SectionCard title={t('mood.question')} hint={t('mood.subtitle')}>
        {journal.summary ? <MoodPicker journal={journal} /> : <PendingState of={journal.status} />}
      </SectionCard>
      {journal.summary && <RuhHaliOzeti summary={journal.summary} />}
    </>
  );
}
