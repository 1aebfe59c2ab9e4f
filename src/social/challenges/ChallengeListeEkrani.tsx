import { mdiFlagCheckered, mdiPlusCircleOutline } from '@mdi/js';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { CHALLENGE_RECORDS } from '../../core/records/social/friendChallenges.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { ChallengeRanking } from '../../ui/friends/ChallengeRanking.tsx';
import { useMinute } from '../../ui/hooks/useMinute.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { AccountHint } from '../../ui/layout/AccountHint.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ChallengeCard } from './ChallengeCard.tsx';
import { activeChallenges, personalStats } from './challengeRules.ts';
import { readChallenges, refreshChallenges } from './challengeService.ts';

/** The challenges that have not ended, the ranking and the user's statistics. */
export default function ChallengeListeEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const now = useMinute().getTime();
  const status = useScreenData({ read: readChallenges, refresh: refreshChallenges, watch: CHALLENGE_RECORDS });
  const { user, data } = status;
  if (!user || !data) return <PendingState page of={status} />;

  const ranking = status.remote ?? data.ranking;
  const active = activeChallenges(data.challenges, now);
  const stats = personalStats(data.challenges, user.id);
  // The phone knows all of the user's own challenges, also those that are not sent yet.
  const totalScore = data.ranking.find(({ userId }) => userId === user.id)?.score ?? 0;
  // A new phone knows of no challenge before the server has answered.
  const orLoading = (empty: ReactNode) =>
    status.remote || status.refreshError ? empty : <LoadingState label={t('common.loading')} />;

  const head = { eyebrow: t('challenge.eyebrow'), title: t('challenge.title'), subtitle: t('challenge.subtitle') };
  if (user.demo && data.challenges.length === 0) {
    return (
      <ScreenBody {...head}>
        <AccountHint text={t('app.social.challengeAccount')} />
      </ScreenBody>
    );
  }
  return (
    <ScreenBody {...head}>
      <RaisedButton wide icon={mdiPlusCircleOutline} onClick={() => navigation.navigate('Profil')}>
        {t('challenge.createFromProfile')}
      </RaisedButton>
      <Figures perRow={2}>
        <Figure value={formatNumber(active.length)} label={t('challenge.activeCount')} />
        <Figure value={formatNumber(totalScore)} label={t('challenge.totalPoints')} />
      </Figures>
      <SectionCard
        title={t('challenge.activeListTitle')}
        aside={<RefreshButton of={status} />}
        hint={t('challenge.activeListInfo')}
      >
        {active.map((challenge) => (
          <ChallengeCard
            key={challenge.id}
            challenge={challenge}
            hasBegun={Date.parse(challenge.startAt) <= now}
            userId={user.id}
            onAnswered={status.reload}
          />
        ))}
        {active.length === 0 &&
          orLoading(
            <EmptyState picture={<Icon path={mdiFlagCheckered} size={32} />} text={t('challenge.emptyActive')} />,
          )}
      </SectionCard>
      <SectionCard title={t('challenge.rankingTitle')} hint={t('challenge.rankingInfo')}>
        {ranking.length > 0 ? (
          <ChallengeRanking rows={ranking} userId={user.id} />
        ) : (
          orLoading(<EmptyState text={t('challenge.emptyScore')} />)
        )}
      </SectionCard>
      <SectionCard title={t('challenge.statsTitle')} hint={t('challenge.statsInfo')}>
        <Figures perRow={2}>
          <Figure value={formatNumber(stats.joinedCount)} label={t('challenge.stats.joined')} />
          <Figure value={formatNumber(stats.declinedCount)} label={t('challenge.stats.declined')} />
          <Figure value={formatNumber(totalScore)} label={t('challenge.stats.totalScore')} />
          <Figure value={formatNumber(stats.createdCount)} label={t('challenge.stats.created')} />
          <Figure value={formatNumber(stats.invitedToMyChallenges)} label={t('challenge.stats.invited')} />
          <Figure value={formatNumber(stats.joinedMyChallenges)} label={t('challenge.stats.joinedMine')} />
        </Figures>
        <StatusLine>{t('challenge.stats.completedMine', { count: stats.completedMyChallenges })}</StatusLine>
      </SectionCard>
    </ScreenBody>
  );
}
