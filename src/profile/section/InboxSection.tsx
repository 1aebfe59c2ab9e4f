/*
 * Lists the user's recent posts as cards with their points, likes and comments. The phone holds no
 * copy to show first, so `read` yields null and the posts come through `refresh` into
 * `status.remote`. `fetchOwnFeed` has already filtered, sorted and cut the list.
 */
import { useTranslation } from 'react-i18next';
import { formatDateTime } from '../../core/i18n/format.ts';
import { formatSocialFeedAction } from '../../social/feed/feedSentence.ts';
import { FeedItem } from '../../ui/friends/FeedItem.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { FromServer } from '../../ui/layout/FromServer.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { fetchOwnFeed } from '../posts.ts';

/**
 * Replaces the default limit of 8 in `fetchOwnFeed`. Its window of three days still applies.
 */
const POSTS_SHOWN = 20;

/** The user's own posts, each with all the comments that the feed lists. */
export function InboxSection() {
  const { t } = useTranslation();
  const status = useScreenData({ read: async () => null, refresh: ({ id }) => fetchOwnFeed(id, POSTS_SHOWN) });
  const posts = status.remote;
  // Two cases meet here: an empty array is an answer without posts, while a missing one means that
  // the server has not answered or the request failed.
  if (!posts?.length) {
    return (
      <SectionCard>
        {posts ? (
          <EmptyState picture="💬" text={t('profileDetail.noRecentInteractions')} />
        ) : (
          <FromServer of={status} hasFailed={status.refreshError !== undefined} />
        )}
      </SectionCard>
    );
  }
  return posts.map((post) => (
    <SectionCard key={`${post.feed_type}:${post.feed_id}`}>
      <FeedItem
        when={formatDateTime(post.tarih)}
        sentence={formatSocialFeedAction(post, t)}
        meta={t('profileDetail.feedStats', { points: post.puan, likes: post.begeni, comments: post.yorum_sayisi })}
        comments={post.yorumlar}
      />
    </SectionCard>
  ));
}
