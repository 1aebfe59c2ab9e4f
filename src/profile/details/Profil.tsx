import { useReducer } from 'react';
import { useTranslation } from 'react-i18next';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { MoodPicker, RuhHaliOzeti } from '../../ui/mood/MoodCards.tsx';
import { useMoodJournal } from '../../ui/mood/useMoodJournal.ts';
import { SaglikliGidaBilinciKart } from '../../ui/quiz/SaglikliGidaBilinciKart.tsx';
import { AdminEntry } from '../AdminEntry.tsx';
import { AccountButton, LogoutButton, UserCard } from './AccountCards.tsx';
import { BasketCard } from './BasketCard.tsx';
import { ChallengeCards, FriendCards, RankingCard } from './FriendCards.tsx';
import { EmergencyCard, HeartCard, SnoreCard } from './HealthCards.tsx';
import { HealthOverview, useHealthOverview } from './HealthOverview.tsx';
import { InboxCard, StoryCard } from './PostCards.tsx';
import { Congratulations, ShareCard } from './ShareCards.tsx';

/** Everything about the user on one page. Each section loads its own data. */
export default function Profil() {
  const overview = useHealthOverview();
  return (
    <ScreenBody>
      <UserCard />
      <MoodSection />
      <HealthOverview status={overview} />
      {/* Their reads would compete with the day's figures. The key drops what a former user has typed. */}
      {!overview.isLoading && <LowerSections key={overview.user?.id} userId={overview.user?.id} />}
    </ScreenBody>
  );
}

function LowerSections({ userId }: { userId?: string }) {
  const [postCount, notePost] = useReducer((count: number) => count + 1, 0);
  return (
    <Later>
      <SnoreCard />
      <HeartCard />
      <AccountButton />
      <FriendCards />
      <Later>
        <ChallengeCards onPost={notePost} />
        <RankingCard />
        <SaglikliGidaBilinciKart userId={userId} />
        <EmergencyCard />
        <Later>
          <BasketCard />
          <StoryCard onPost={notePost} />
          <InboxCard postCount={postCount} />
          <ShareCard />
          <LogoutButton />
          <AdminEntry />
          <Congratulations />
        </Later>
      </Later>
    </Later>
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
