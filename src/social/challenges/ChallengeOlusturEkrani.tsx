import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ChallengeForm } from '../../ui/friends/ChallengeForm.tsx';
import { NeedsFriend } from '../../ui/friends/NeedsFriend.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import type { ChallengeInput } from './challengeRules.ts';
import { createChallenge } from './challengeService.ts';

/** Makes a challenge for all active friends. */
export default function ChallengeOlusturEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();

  const create = async (input: ChallengeInput) => {
    const isSaved = (await createChallenge(input)) !== null;
    if (isSaved && navigation.isFocused() && navigation.canGoBack()) navigation.goBack();
    return isSaved;
  };

  return (
    <ScreenBody
      eyebrow={t('challenge.eyebrow')}
      title={t('profileScreen.challengeCreateTitle')}
      subtitle={t('profileScreen.challengeCreateBody')}
    >
      <NeedsFriend>
        {(count) => (
          <SectionCard title={t('app.social.invitedCount', { count })}>
            <ChallengeForm onCreate={create} />
          </SectionCard>
        )}
      </NeedsFriend>
    </ScreenBody>
  );
}
