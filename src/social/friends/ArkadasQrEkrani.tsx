/*
 * Shows the user's invite code as a QR code, a scanner for a friend's code, and the list of
 * friends. What is shown comes from the phone through readFriends, while refreshFriends asks the
 * server and the watched FRIEND_RECORDS tie the screen to the stored records. The rendering
 * therefore has to tell "nothing there" from "not answered yet", which is what isAsking is for.
 */
import { mdiAccountGroupOutline, mdiShareVariantOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { FRIEND_RECORDS } from '../../core/records/social/friends.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { FriendRows } from '../../ui/friends/FriendRows.tsx';
import { FriendsSee } from '../../ui/friends/FriendsSee.tsx';
import { QrPanel, QrPlace } from '../../ui/friends/QrPanel.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { NeedsAccount } from '../../ui/layout/AccountHint.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { FromServer } from '../../ui/layout/FromServer.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { friendQrText } from './friendRules.ts';
import { readFriends, refreshFriends, setFriendStatus, shareInviteCode } from './friendService.ts';
import { ScanCard } from './ScanCard.tsx';

/** The user's own code, the scanner for a friend's, and the friend list. */
export default function ArkadasQrEkrani() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: readFriends,
    // refreshFriends resolves with nothing, so the true gives a successful refresh a truthy
    // result, which is what isAsking looks for in status.remote.
    refresh: (user) => refreshFriends(user).then(() => true),
    watch: FRIEND_RECORDS,
  });
  const { user, data } = status;
  // Below this line both user and data are set: the share button passes the user on to
  // shareInviteCode. The hooks stand above it, as React needs them called in the same order on
  // each render.
  if (!user || !data) return <PendingState page of={status} />;
  // inviteCode is an empty string, not undefined, as long as the server has not confirmed one, so
  // a plain truth test picks between the QR panel and its placeholder.
  const { inviteCode, codeEndsAt, links } = data;
  // True during a refresh, and also before the first one has brought either a result or an error.
  // Without the second part the screen would briefly claim a failure or an empty list: with no
  // remote and no refreshError, !(undefined || undefined) is true. After a failed refresh that has
  // ended it is false, and the placeholder of the code is told of the failure.
  const isAsking = status.isRefreshing || !(status.remote || status.refreshError);
  const loading = <LoadingState label={t('common.loading')} />;

  // Known friends stay listed while a refresh runs; the loading state appears just when there are
  // none to show. With no links, no code and no request under way, the whole list card is left
  // out, and the placeholder in the QR card tells of the failure.
  return (
    <ScreenBody
      eyebrow={t('profileDetail.friends.myFriendsEyebrow')}
      title={t('friendQr.title')}
      subtitle={t('profileDetail.friends.manageSubtitle')}
    >
      <FriendsSee />
      <NeedsAccount text={t('app.server.friendSignIn')}>
        <SectionCard title={t('profileDetail.friends.myQrTitle')} hint={t('profileDetail.friends.myQrInfo')}>
          {inviteCode ? (
            <>
              <QrPanel
                text={friendQrText(inviteCode)}
                code={inviteCode}
                endsAt={codeEndsAt}
                label={t('profileDetail.friends.myQrTitle')}
              />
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
              <FromServer of={status} hasFailed={!isAsking} />
            </QrPlace>
          )}
        </SectionCard>
        <ScanCard />
        {/* An account without a code has never had the server's answer: "no friends yet" could be wrong. */}
        {(links.length > 0 || inviteCode || isAsking) && (
          <SectionCard
            title={t('profileDetail.friends.friendList')}
            hint={t('profileDetail.friends.friendCount', { count: links.length })}
            aside={<RefreshButton of={status} />}
          >
            {links.length > 0 ? (
              <FriendRows links={links} onChange={setFriendStatus} />
            ) : isAsking ? (
              loading
            ) : (
              <EmptyState
                picture={<Icon path={mdiAccountGroupOutline} size={32} />}
                title={t('profileDetail.friends.noFriendsTitle')}
                text={t('profileDetail.friends.noFriendsBody')}
              />
            )}
          </SectionCard>
        )}
      </NeedsAccount>
    </ScreenBody>
  );
}
