import { useTranslation } from 'react-i18next';
import type { Story } from '../core/records/social/stories.ts';
import { LinkButton } from '../ui/forms/LinkButton.tsx';
import { RaisedButton } from '../ui/forms/RaisedButton.tsx';
import { SectionCard } from '../ui/layout/SectionCard.tsx';
import { StoryEntry } from '../ui/layout/StoryEntry.tsx';

interface StoriesCardProps {
  stories: Story[];
  onOpen: () => void;
}

export function StoriesCard({ stories, onOpen }: StoriesCardProps) {
  const { t } = useTranslation();
  return (
    <SectionCard
      title={t('stories.readTitle')}
      aside={<LinkButton onClick={onOpen}>{t('stories.readAll')}</LinkButton>}
    >
      {stories.length === 0 && <p>{t('stories.emptyHome')}</p>}
      {stories.map((story) => (
        <StoryEntry key={story.id} story={story} />
      ))}
      <RaisedButton look="soft" tone="light" wide onClick={onOpen}>
        {t('stories.readAndRate')}
      </RaisedButton>
    </SectionCard>
  );
}
