/*
 * Puts the lower cards of the profile in order, in three nested Later groups, so an inner group
 * can appear only once the group around it has. It also links the cards that publish something to
 * the inbox that lists the user's posts.
 */
import { useReducer } from 'react';
import { Later } from '../../ui/layout/Later.tsx';
import { SaglikliGidaBilinciKart } from '../../ui/quiz/SaglikliGidaBilinciKart.tsx';
import { AdminEntry } from '../AdminEntry.tsx';
import { AccountButton, LogoutButton } from './AccountCards.tsx';
import { BasketCard } from './BasketCard.tsx';
import { EmergencyCard } from './EmergencyCard.tsx';
import { ChallengeCards, FriendCards, RankingCard } from './FriendCards.tsx';
import { HeartCard, SnoreCard } from './HealthCards.tsx';
import { InboxCard, StoryCard } from './PostCards.tsx';
import { Congratulations, ShareCard } from './ShareCards.tsx';

/** The sections under the health overview, in a chunk of their own. */
export default function LowerSections({ userId }: { userId?: string }) {
  // Each call of notePost adds one, and InboxCard loads again on the new number. A counter is
  // needed since a flag that is already true would not change on a second post.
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
