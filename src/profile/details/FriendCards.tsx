/*
 * Renders the social cards of the profile: invite code and friends, challenges, and the ranking
 * among friends. Each exported card runs its own useScreenData, where read supplies data, refresh
 * supplies remote, and the two are combined differently per card. All of them watch
 * FRIEND_RECORDS, so they depend on the same friend data without passing it to each other. Changes
 * go out through the service functions handed to the forms and rows. Only a published challenge is
 * reported upwards, through onPost.
 */
import { mdiQrcodeScan, mdiShareVariantOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { CHALLENGE_RECORDS } from '../../core/records/social/friendChallenges.ts';
import { FRIEND_RECORDS, getLocalActiveFriends } from '../../core/records/social/friends.ts';
import { isDemoId } from '../../shared/demoUser.ts';
import { readChallenges, refreshChallenges } from '../../social/challenges/challengeService.ts';
import { friendQrText } from '../../social/friends/friendRules.ts';
import {
  addFriendByCode,
  readFriends,
  refreshFriends,
  setFriendStatus,
  shareInviteCode,
} from '../../social/friends/friendService.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { ChallengeForm } from '../../ui/friends/ChallengeForm.tsx';
import { ChallengeRanking } from '../../ui/friends/ChallengeRanking.tsx';
import { FriendCodeForm } from '../../ui/friends/FriendCodeForm.tsx';
import { FriendRows } from '../../ui/friends/FriendRows.tsx';
import { FriendsSee } from '../../ui/friends/FriendsSee.tsx';
import { NeedsFriend } from '../../ui/friends/NeedsFriend.tsx';
import { QrPanel, QrPlace } from '../../ui/friends/QrPanel.tsx';
import { UserNames } from '../../ui/friends/UserText.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { AccountHint } from '../../ui/layout/AccountHint.tsx';
import { FromServer, ServerFailureLine } from '../../ui/layout/FromServer.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { publishChallenge } from '../posts.ts';
import css from './Profil.module.css';
import { Lines } from './ProgressStat.tsx';
import { fetchRanks } from './profileService.ts';

/**
 * Limits only the names taken from the local friend list. A podium that comes from fetchRanks is
 * drawn in full, whatever its length.
 */
const PODIUM_SIZE = 3;

/** The user's code, adding a friend, and the friend list. */
export function FriendCards() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({
    read: readFriends,
    // The result is replaced by true so that status.remote tells that the refresh has finished.
    // The QR section needs this: if there is still no invite code once remote is true or
    // refreshError is set, FromServer is told that loading has failed. Without the mapping, a
    // finished refresh that brought no code could look like one still under way.
    refresh: (user) => refreshFriends(user).then(() => true),
    watch: FRIEND_RECORDS,
  });
  const { user, data } = status;
  // Everything below needs both values, so one pending state stands in for all sections until the
  // user and the local data are there.
  if (!user || !data) return <PendingState of={status} />;
  // The invite code can be missing although data is loaded, so the QR section has three cases. A
  // demo user gets the sign-in hint whatever the code is, a user with a code gets the QR panel and
  // the share button, and anyone else gets a placeholder tied to the refresh. The section for
  // adding a friend is left out for demo users, while the friend list is drawn for everyone.
  const { inviteCode, codeEndsAt, links } = data;
  const qrTitle = t('profileScreen.myFriendQrTitle');
  return (
    <>
      <FriendsSee />
      <SectionCard title={qrTitle} hint={t('profileScreen.myFriendQrBody')}>
        {isDemoId(user.id) ? (
          <AccountHint text={t('app.server.friendSignIn')} />
        ) : inviteCode ? (
          <>
            <QrPanel text={friendQrText(inviteCode)} code={inviteCode} endsAt={codeEndsAt} label={qrTitle} />
            <RaisedButton
              wide
              icon={mdiShareVariantOutline}
              onClick={() => shareInviteCode(user, inviteCode, codeEndsAt)}
            >
              {t('profileDetail.friends.shareCode')}
            </RaisedButton>
          </>
        ) : (
          <QrPlace>
            <FromServer of={status} hasFailed={Boolean(status.remote || status.refreshError)} />
          </QrPlace>
        )}
      </SectionCard>
      {!isDemoId(user.id) && (
        <SectionCard title={t('profileScreen.addFriendTitle')} hint={t('profileScreen.addFriendBody')}>
          <RaisedButton wide tone="light" icon={mdiQrcodeScan} onClick={() => navigation.navigate('ArkadasQrEkrani')}>
            {t('profileScreen.acceptFriendship')}
          </RaisedButton>
          <FriendCodeForm onRedeem={addFriendByCode} />
        </SectionCard>
      )}
      <SectionCard title={t('profileScreen.friendListTitle')}>
        {links.length > 0 ? (
          <FriendRows links={links} onChange={setFriendStatus} />
        ) : (
          <Lines lines={[t('profileScreen.noFriendCodeList')]} />
        )}
      </SectionCard>
    </>
  );
}

/**
 * The form and the ranking share one status but wait for different things. The form is wrapped in
 * NeedsFriend and takes a function as its child, so the form element is created only when that
 * function is called. The count line waits for data, and the ranking waits only for the user.
 */
export function ChallengeCards({ onPost }: { onPost: () => void }) {
  const { t } = useTranslation();
  const status = useScreenData({
    read: readChallenges,
    refresh: refreshChallenges,
    watch: [...CHALLENGE_RECORDS, ...FRIEND_RECORDS],
  });
  const { user, data } = status;
  // The fetched ranking wins over the one read locally. Because ?? falls back only on null or
  // undefined, a fetched empty array also wins and leads to the empty text, even if the local
  // ranking has rows.
  const ranking = status.remote ?? data?.ranking ?? [];
  // Passed to publishChallenge as its callback. It tells the parent about the new post, which
  // makes InboxCard load again, and reloads this card's own challenges and ranking. The reload is
  // not awaited, so the callback returns at once.
  const announced = () => {
    onPost();
    void status.reload();
  };
  return (
    <>
      <SectionCard title={t('profileScreen.challengeCreateTitle')} hint={t('profileScreen.challengeCreateBody')}>
        <NeedsFriend>{() => <ChallengeForm onCreate={(input) => publishChallenge(input, announced)} />}</NeedsFriend>
        {data && <Lines lines={[t('profileScreen.challengeCountLine', { count: data.challenges.length })]} />}
      </SectionCard>
      <SectionCard
        title={t('profileScreen.challengeLeaderboardTitle')}
        hint={t('profileScreen.challengeLeaderboardBody')}
      >
        {!user ? (
          <PendingState of={status} />
        ) : ranking.length > 0 ? (
          <ChallengeRanking rows={ranking} userId={user.id} />
        ) : (
          <Lines lines={[t('profileScreen.challengeLeaderboardEmpty')]} />
        )}
      </SectionCard>
    </>
  );
}

/**
 * Shows the fetched podium if it has at least one entry and otherwise falls back to friends' names
 * in plain text. Places come from the array index, so podiumTop3 has to arrive ordered from first
 * to third: index 0 becomes place 1. The user's own row is found by id and labelled with the
 * translated word for oneself instead of the name. A failed refresh adds a line at the bottom and
 * leaves the rest of the card standing.
 */
export function RankingCard() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => getLocalActiveFriends(id),
    refresh: ({ id }) => fetchRanks(id),
    watch: FRIEND_RECORDS,
  });
  // The default array keeps the slice below working before the first read has finished. With five
  // friends the first three names are listed; with none the card shows the text for missing friend
  // data.
  const { user, data: friends = [], remote: ranks } = status;
  const title = t('profileScreen.friendsRanking');
  // Without a podium the friends are only named: a medal would claim a place that nobody has earned.
  const names = friends.slice(0, PODIUM_SIZE).map(({ friendName }) => friendName);
  return (
    <SectionCard title={title} aside={<RefreshButton of={status} />}>
      {ranks && ranks.podiumTop3.length > 0 ? (
        <RankedList label={title}>
          {ranks.podiumTop3.map(({ id, name }, index) => (
            <RankedRow
              key={id}
              place={index + 1}
              name={id === user?.id ? t('profileScreen.meLabel') : name}
              isOwn={id === user?.id}
            />
          ))}
        </RankedList>
      ) : (
        <p className={css.lines}>
          <span>{names.length > 0 ? <UserNames names={names} /> : t('profileScreen.noFriendData')}</span>
        </p>
      )}
      <ValueRows>
        <ValueRow label={t('profileScreen.podiumRank')} value={formatNumber(ranks?.podiumRank)} />
        <ValueRow label={t('profileScreen.globalRank')} value={formatNumber(ranks?.globalRank)} />
      </ValueRows>
      {status.refreshError !== undefined && <ServerFailureLine />}
    </SectionCard>
  );
}
