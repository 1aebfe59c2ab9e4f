import { lazy, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { MoodPicker, RuhHaliOzeti } from '../../ui/mood/MoodCards.tsx';
import { useMoodJournal } from '../../ui/mood/useMoodJournal.ts';
import { UserCard, useUserCard } from './AccountCards.tsx';
import { HealthOverview, useHealthOverview } from './HealthOverview.tsx';

const LowerSections = lazy(() => import('./LowerSections.tsx'));

/** Everything about the user on one page. Each section loads its own data. */
export default function Profil() {
  const { t } = useTranslation();
  const account = useUserCard();
  const journal = useMoodJournal();
  const overview = useHealthOverview();
  // Both at once: a card that came later would push the moods away from under the finger.
  if (!account.data || !journal.summary) return <PendingState page of={account.data ? journal.status : account} />;
  return (
    <ScreenBody>
      <UserCard status={account} />
      <SectionCard title={t('mood.question')} hint={t('mood.subtitle')}>
        <MoodPicker journal={journal} />
      </SectionCard>
      <RuhHaliOzeti summary={journal.summary} />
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
