import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { FRIEND_RECORDS, getFriendLinks, getLocalActiveFriends } from '../../core/records/social/friends.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { useScreenData } from '../hooks/useScreenData.ts';
import { NeedsAccount } from '../layout/AccountHint.tsx';
import { EmptyState } from '../layout/EmptyState.tsx';
import { PendingState } from '../layout/PendingState.tsx';

interface NeedsFriendProps {
  children: (friendCount: number) => ReactNode;
}

/** What takes a friend. Whoever has none reads that in its place, and not after the work. */
export function NeedsFriend({ children }: NeedsFriendProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({
    read: ({ id }) => getLocalActiveFriends(id),
    refresh: ({ id }) => getFriendLinks(id),
    watch: FRIEND_RECORDS,
  });
  const { data: friends, remote, refreshError } = status;
  if (friends?.length) return children(friends.length);
  const isAsking = !remote && refreshError === undefined; // a new phone has no friends until the server answers
  if (!friends || isAsking) return <PendingState of={status} />;
  return (
    <NeedsAccount text={t('app.server.friendSignIn')}>
      <EmptyState
        text={t('profileScreen.challengeFriendRequiredBody')}
        action={
          <RaisedButton onClick={() => navigation.navigate('ArkadasQrEkrani')}>
            {t('profileScreen.addFriendTitle')}
          </RaisedButton>
        }
      />
    </NeedsAccount>
  );
}
