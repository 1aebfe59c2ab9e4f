import { useTranslation } from 'react-i18next';
import { STORIES, type Story } from '../../core/records/social/stories.ts';
import css from './StoryEntry.module.css';

const DATE_FORMS: Record<string, string> = { el: 'el-GR', tr: 'tr-TR' };
/** The sample speaks the language of the screen; everybody else's story stays as it was written. */
const [sample] = STORIES.initial;

interface StoryEntryProps {
  story: Story;
  showsDate?: boolean;
}

/** One member's story, wherever it is read. */
export function StoryEntry({ story: { title, story, userName, rating, createdAt }, showsDate }: StoryEntryProps) {
  const { t, i18n } = useTranslation();
  const date = new Date(createdAt).toLocaleDateString(DATE_FORMS[i18n.language] ?? 'en-US');
  return (
    <article className={css.story}>
      <h3 className={css.title}>
        {title === sample?.title ? t('stories.defaultStoryTitle', { defaultValue: title }) : title}
      </h3>
      <p className={css.author}>{[userName, `${rating}/5`, ...(showsDate ? [date] : [])].join(' • ')}</p>
      <p>{story === sample?.story ? t('stories.defaultStoryBody', { defaultValue: story }) : story}</p>
    </article>
  );
}
