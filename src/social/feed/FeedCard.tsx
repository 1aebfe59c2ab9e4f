import { mdiHeart, mdiHeartOutline, mdiSend } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import type { FeedEntry } from '../../core/clients/social.ts';
import { formatTime } from '../../core/i18n/format.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { FeedItem } from '../../ui/friends/FeedItem.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import css from './FeedCard.module.css';
import { formatSocialFeedAction } from './feedSentence.ts';
import { useReactions } from './useReactions.ts';

/** The server refuses longer ones. */
const MAX_COMMENT_LENGTH = 1000;

export function FeedCard({ entry: loaded, user }: { entry: FeedEntry; user: UserInfo }) {
  const { t } = useTranslation();
  const { entry, draft, setDraft, isCommenting, likePost, submitComment } = useReactions(loaded, user);
  const isStory = entry.feed_type === 'story';
  return (
    <SectionCard>
      <FeedItem
        author={entry.user_name}
        when={formatTime(entry.tarih)}
        sentence={formatSocialFeedAction(entry, t)}
        meta={t('socialFeed.metaLine', { points: entry.puan, likes: entry.begeni, comments: entry.yorum_sayisi })}
        comments={entry.yorumlar}
        aside={
          <Badge tone={isStory ? 'success' : 'slate'}>
            {t(isStory ? 'socialFeed.storyType' : 'socialFeed.activityType')}
          </Badge>
        }
      >
        <div className={css.reactions}>
          <button
            type="button"
            className={css.like}
            aria-label={t(entry.liked_by_me ? 'socialFeed.liked' : 'socialFeed.likeAction')}
            aria-disabled={entry.liked_by_me}
            onClick={entry.liked_by_me ? undefined : likePost}
          >
            <Icon path={entry.liked_by_me ? mdiHeart : mdiHeartOutline} />
          </button>
          <form
            className={css.composer}
            onSubmit={(event) => {
              event.preventDefault();
              void submitComment();
            }}
          >
            <input
              className={css.field}
              dir="auto"
              enterKeyHint="send"
              maxLength={MAX_COMMENT_LENGTH}
              aria-label={t('socialFeed.commentPlaceholder')}
              placeholder={t('socialFeed.commentPlaceholder')}
              value={draft}
              onChange={(event) => setDraft(event.target.value)}
            />
            <button
              type="submit"
              className={css.send}
              aria-label={t('socialFeed.commentAction')}
              aria-busy={isCommenting}
            >
              {isCommenting ? <Spinner /> : <Icon path={mdiSend} size={22} />}
            </button>
          </form>
        </div>
      </FeedItem>
    </SectionCard>
  );
}
