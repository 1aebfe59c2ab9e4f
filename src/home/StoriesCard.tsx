import { useTranslation } from 'react-i18next';
import { StoryEntry } from '../app/onboarding/StoryEntry.tsx';
import type { Story } from '../core/store/stories.ts';
import { RaisedButton } from '../ui/RaisedButton.tsx';
import { SectionCard } from '../ui/SectionCard.tsx';
import css from './StoriesCard.module.css';

interface StoriesCardProps {
  stories: Story[];
  onOpen: () => void;
}

export function StoriesCard({ stories, onOpen }: StoriesCardProps) {
  const { t } = useTranslation();
  const readAll = (
    <button type="button" className={css.link} onClick={onOpen}>
      {t('stories.readAll')}
    </button>
  );
  return (
    <SectionCard title={t('stories.readTitle')} aside={readAll}>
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
