import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { FRIEND_RECORDS, getFriendLinks, getLocalActiveFriends } from '../../core/records/social/friends.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { ChallengeForm } from '../../ui/friends/ChallengeForm.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import type { ChallengeInput } from './challengeRules.ts';
import { createChallenge } from './challengeService.ts';

/** Makes a challenge for all active friends. */
export default function ChallengeOlusturEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({
    read: ({ id }) => getLocalActiveFriends(id),
    refresh: ({ id }) => getFriendLinks(id),
    watch: FRIEND_RECORDS,
  });
  if (!status.data) return <PendingState page of={status} />;
  const count = status.data.length;

  const create = async (input: ChallengeInput) => {
    const isSaved = (await createChallenge(input)) !== null;
    if (isSaved && navigation.isFocused() && navigation.canGoBack()) navigation.goBack();
    return isSaved;
  };
  const addFriend = (
    <LinkButton onClick={() => navigation.navigate('ArkadasQrEkrani')}>{t('profileScreen.addFriendTitle')}</LinkButton>
  );

  return (
    <ScreenBody
      eyebrow={t('challenge.eyebrow')}
      title={t('profileScreen.challengeCreateTitle')}
      subtitle={t('profileScreen.challengeCreateBody')}
    >
      <SectionCard title={t('app.social.invitedCount', { count })} aside={count === 0 && addFriend}>
        <ChallengeForm onCreate={create} />
      </SectionCard>
    </ScreenBody>
  );
}
