import { APP_CONFIG } from '../../core/config/config.ts';
import { formatDateTime } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { getLocalProfile } from '../../core/records/account/profile.ts';
import {
  type FriendInviteIdentity,
  getLocalFriendInviteProfile,
  getOrCreateFriendInviteProfile,
} from '../../core/records/social/friendProfile.ts';
import {
  type FriendLink,
  type FriendLinkStatus,
  getFriendLinks,
  getLocalFriendLinks,
  redeemFriendInviteCode,
  updateFriendLinkStatus,
} from '../../core/records/social/friends.ts';
import { getCurrentUser, type UserInfo } from '../../core/session/session.ts';
import { isNamelessDemo } from '../../core/session/userInfo.ts';
import { inTime } from '../../core/sync/remote.ts';
import { syncPendingIfConfigured } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';

export const memberName = (user: Pick<UserInfo, 'id' | 'name'>) =>
  isNamelessDemo(user)
    ? i18n.t('profileScreen.demoUser')
    : user.name.trim() || i18n.t('profileScreen.defaultMemberName');

const identityOf = async (user: UserInfo): Promise<FriendInviteIdentity> => ({
  userId: user.id,
  userName: memberName(user),
  email: user.email,
  ...(await getLocalProfile()),
});

/**
 * From the phone alone; watch `FRIEND_RECORDS`. The `inviteCode` is empty until the server has given it. The demo user's
 * stays so: the one that the phone has made up may be somebody else's.
 */
export async function readFriends({ id }: UserInfo) {
  const [profile, links] = await Promise.all([getLocalFriendInviteProfile(id), getLocalFriendLinks(id)]);
  const inviteCode = profile?.syncStatus ? profile.inviteCode : '';
  return { inviteCode, codeEndsAt: profile?.inviteCodeEndsAt ?? '', links };
}

export async function refreshFriends(user: UserInfo): Promise<void> {
  await inTime(syncPendingIfConfigured()); // the server gives a new code to whoever has deleted a friend
  await Promise.all([getOrCreateFriendInviteProfile(await identityOf(user)), getFriendLinks(user.id)]);
}

/** Redeems a code for the current user and tells the outcome in a dialog. Resolves with whether a friend was added. */
export async function addFriendByCode(inviteCode: string): Promise<boolean> {
  const redeem = async () => redeemFriendInviteCode({ ...(await identityOf(await getCurrentUser())), inviteCode });
  const result = await logErrors('[Friends] redeem failed:', redeem());
  if (result?.ok) {
    const name = result.friend?.friendName || i18n.t('profileScreen.newFriend');
    void phone.dialogs.alert(
      i18n.t('profileScreen.friendAddedTitle'),
      i18n.t('profileScreen.friendAddedBody', { name }),
    );
    return true;
  }
  const reason = result?.reason || i18n.t('profileScreen.friendAddedFailedBody');
  void phone.dialogs.alert(i18n.t('profileScreen.friendAddedFailedTitle'), reason);
  return false;
}

/** Changes the user's side of a friendship. A dialog tells of a failure, and when the other side keeps it inactive. */
export async function setFriendStatus({ userId, friendUserId, friendName }: FriendLink, status: FriendLinkStatus) {
  const stored = await logErrors(
    'Arkadaş durumu güncellenemedi:',
    updateFriendLinkStatus({ userId, friendUserId, status }),
  );
  const tell = (body: string) => void phone.dialogs.alert(i18n.t('profileScreen.actionFailedTitle'), body);
  if (!stored) return tell(i18n.t('profileScreen.friendStatusUpdateFailed'));
  // In the background: the server answers with the stricter status of the two sides.
  const compare = async () => {
    await refreshFriends(await getCurrentUser());
    const agreed = (await getLocalFriendLinks(userId)).find((link) => link.friendUserId === friendUserId);
    const isOverruled = status === 'active' && agreed?.syncStatus === 'synced' && agreed.status !== 'active';
    if (isOverruled) tell(i18n.t('app.social.friendKeepsInactive', { name: friendName }));
  };
  void logErrors('[Friends] list not refreshed:', compare());
}

export async function shareInviteCode(user: UserInfo, inviteCode: string, codeEndsAt: string): Promise<void> {
  const invitation = i18n.t('profileDetail.friends.shareMessage', { userName: memberName(user), inviteCode });
  const validity = codeEndsAt && i18n.t('app.social.codeEnds', { time: formatDateTime(codeEndsAt) });
  const message = [invitation, validity, APP_CONFIG.sharedUrl].filter(Boolean).join('\n');
  await phone.share
    .share({ message })
    .catch(() =>
      phone.dialogs.alert(i18n.t('profileScreen.shareFailedTitle'), i18n.t('profileScreen.shareFailedBody')),
    );
}
