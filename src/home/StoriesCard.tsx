import { useTranslation } from 'react-i18next';
import { STORIES, type Story } from '../core/store/stories.ts';
import { RaisedButton } from '../ui/RaisedButton.tsx';
import { SectionCard } from '../ui/SectionCard.tsx';
import css from './StoriesCard.module.css';

/** The sample story speaks the language of the screen; everybody else's stays as it was written. */
const [sample] = STORIES.initial;

interface StoriesCardProps {
  stories: Story[];
  onOpen: () => void;
}

export function StoriesCard({ stories, onOpen }: StoriesCardProps) {
  const { t } = useTranslation();
  const titleOf = ({ title }: Story) =>
    title === sample?.title ? t('stories.defaultStoryTitle', { defaultValue: title }) : title;
  const bodyOf = ({ story }: Story) =>
    story === sample?.story ? t('stories.defaultStoryBody', { defaultValue: story }) : story;

  const readAll = (
    <button type="button" className={css.link} onClick={onOpen}>
      {t('stories.readAll')}
    </button>
  );
  return (
    <SectionCard title={t('stories.readTitle')} aside={readAll}>
      {stories.length === 0 && <p>{t('stories.emptyHome')}</p>}
      {stories.map((story) => (
        <article key={story.id} className={css.story}>
          <h3 className={css.title}>{titleOf(story)}</h3>
          <p className={css.author}>{`${story.userName} • ${story.rating}/5`}</p>
          <p>{bodyOf(story)}</p>
        </article>
      ))}
      <RaisedButton look="soft" tone="light" wide onClick={onOpen}>
        {t('stories.readAndRate')}
      </RaisedButton>
    </SectionCard>
  );
}
