import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { getStories, STORIES, saveExitRating } from '../../core/records/social/stories.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { StarRating } from '../../ui/forms/StarRating.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StoryEntry } from '../../ui/layout/StoryEntry.tsx';

/** What members tell, and the stars that the reader gives the app. */
export default function BasariHikayeleriEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({ read: ({ id }) => getStories(id), watch: [STORIES] });
  const stories = status.data;

  return (
    <ScreenBody eyebrow={t('stories.eyebrow')} title={t('stories.title')} subtitle={t('stories.subtitle')}>
      <SectionCard
        title={t('stories.readTitle')}
        aside={<LinkButton onClick={() => navigation.goBack()}>{t('common.back')}</LinkButton>}
      >
        {!stories && <PendingState of={status} />}
        {stories?.length === 0 && <EmptyState picture="📖" text={t('stories.empty')} />}
        {stories?.map((story) => (
          <StoryEntry key={story.id} story={story} showsDate />
        ))}
      </SectionCard>
      {stories && <RatingCard />}
    </ScreenBody>
  );
}

function RatingCard() {
  const { t } = useTranslation();
  const [rating, setRating] = useState(5);
  const { isBusy, run } = useBusy();

  const save = async () => {
    try {
      await saveExitRating({ userId: (await getUserInfo()).id || '0', rating });
      void phone.dialogs.alert(t('stories.ratingSavedTitle'), t('stories.ratingSavedBody', { rating }));
    } catch (error) {
      console.warn('[Stories] rating not saved:', error);
      void phone.dialogs.alert(t('stories.ratingErrorTitle'), t('stories.ratingErrorBody'));
    }
  };

  return (
    <SectionCard title={t('stories.rateAppTitle')} hint={t('stories.rateAppBody')}>
      <StarRating label={t('stories.rateAppTitle')} rating={rating} disabled={isBusy} onRate={setRating} />
      <RaisedButton wide busy={isBusy} onClick={() => run(save)}>
        {t('stories.rateAppSubmit')}
      </RaisedButton>
    </SectionCard>
  );
}
