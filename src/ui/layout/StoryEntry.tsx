import { useTranslation } from 'react-i18next';
import { formatDate } from '../../core/i18n/format.ts';
import { STORIES, type Story } from '../../core/records/social/stories.ts';
import css from './StoryEntry.module.css';

/** The sample says so, and speaks the language of the screen; everybody else's story stays as it was written. */
const [sample] = STORIES.initial;

interface StoryEntryProps {
  story: Story;
  showsDate?: boolean;
}

/** One member's story, wherever it is read. */
export function StoryEntry({ story: { id, title, story, userName, rating, createdAt }, showsDate }: StoryEntryProps) {
  const { t } = useTranslation();
  const date = formatDate(createdAt);
  return (
    <article className={css.story}>
      <h3 className={css.title}>{title === sample?.title ? t('stories.defaultStoryTitle') : title}</h3>
      <p className={css.author}>
        {id === sample?.id && `${t('stories.sample')} • `}
        <bdi translate="no">{userName}</bdi>
        {` • ${rating}/5${showsDate ? ` • ${date}` : ''}`}
      </p>
      <p>{story === sample?.story ? t('stories.defaultStoryBody') : story}</p>
    </article>
  );
}
