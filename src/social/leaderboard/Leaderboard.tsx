/*
 * Ranks the user and the friends of the last 7 days on a podium, in a list below it and in one
 * card per category. The stored data and the server's answer are joined by toBundle, so a ranking
 * can appear before the server has replied. Here remote has three states: undefined while waiting,
 * null after a failure, and otherwise the answer. A confirmed ranking also goes to the voice
 * module, outside the rendering.
 */
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { CHALLENGE_RECORDS } from '../../core/records/social/friendChallenges.ts';
import { FRIEND_RECORDS } from '../../core/records/social/friends.ts';
import { LeaderboardVoiceModule } from '../../device/voice/index.ts';
import { logErrors } from '../../shared/async.ts';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { ServerFailureLine } from '../../ui/layout/FromServer.tsx';
import { GroupHeading } from '../../ui/layout/GroupHeading.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { Podium } from '../../ui/layout/Podium.tsx';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import entrance from '../entrance.module.css';
import { CategoryCard, nameOf } from './CategoryCard.tsx';
import { readLeaderboard, refreshLeaderboard, toBundle } from './leaderboardService.ts';

const PODIUM = 3;

/** The user and the active friends over the last 7 days: overall, and in each category. */
export default function Leaderboard() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: readLeaderboard,
    refresh: refreshLeaderboard,
    watch: [...FRIEND_RECORDS, ...CHALLENGE_RECORDS],
  });
  const { user, data, remote } = status;
  // The memo keeps the same bundle, and so the same overall array, between renders with unchanged
  // data. The effect below depends on that array and would otherwise announce at each render.
  const bundle = useMemo(() => data && toBundle(data, remote), [data, remote]);

  // Only a ranking that the server has confirmed: the coach would announce a stale one as a change.
  const confirmed = remote && !status.isRefreshing ? bundle?.overall : undefined;
  // The effect depends on the name as a string, so a new user object with the same name does not
  // set it off.
  const userName = user?.name;
  // Stands above the early return because hooks must run on each render; until there is something
  // to announce, it ends at its first line.
  useEffect(() => {
    if (!confirmed || !userName) return;
    void logErrors(
      '[Leaderboard] not announced:',
      LeaderboardVoiceModule.trackLeaderboardSnapshot(confirmed, userName),
    );
  }, [confirmed, userName]);

  if (!bundle) return <PendingState page of={status} />;
  const { overall, categories } = bundle;
  // place is undefined for a row without points, and the split into podium and list relies on
  // that.
  const rows = overall.map((row) => ({
    key: row.id,
    place: row.place,
    name: nameOf(row, t),
    value: t('leaderboard.pointsValue', { value: formatNumber(row.score) }),
    isOwn: row.isCurrentUser,
  }));

  // Whoever has no points is listed below the podium, without a place.
  const winners = rows.filter(({ place }) => place).slice(0, PODIUM);
  // Works because the rows come sorted by score, which puts those without a place last, so the
  // winners are the start of the list. Scores of 7, 0 and 0 give one winner and two others; places
  // 1, 2, 2 and 4 give three winners and one other.
  const others = rows.slice(winners.length);

  // The cards are keyed by activityType where there is one: the category's own key is in lower
  // case, so two types that differ just in case would share it.
  return (
    <ScreenBody eyebrow={t('leaderboard.eyebrow')} title={t('leaderboard.title')}>
      {remote === null && <ServerFailureLine />}
      <SectionCard
        title={t('leaderboard.weeklyFriendsTitle')}
        hint={t('app.social.categories.activity.description')}
        aside={<RefreshButton of={status} />}
        className={entrance.hero}
      >
        {winners.length > 0 ? (
          <Podium entries={winners} label={t('leaderboard.weeklyFriendsTitle')} />
        ) : (
          <EmptyState title={t('leaderboard.emptyTitle')} text={t('leaderboard.emptyBody')} />
        )}
        {others.length > 0 && (
          <div className={entrance.rows}>
            <RankedList>
              {others.map(({ key, ...row }) => (
                <RankedRow key={key} {...row} />
              ))}
            </RankedList>
          </div>
        )}
      </SectionCard>
      <GroupHeading>{t('leaderboard.weeklyCategoryTitle')}</GroupHeading>
      {categories.map((category) => (
        <CategoryCard
          key={category.activityType ?? category.key}
          category={category}
          isWaiting={remote === undefined}
        />
      ))}
    </ScreenBody>
  );
}
