import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  commentOnSocialFeedItem,
  type FeedComment,
  type FeedEntry,
  likeSocialFeedItem,
} from '../../core/clients/social.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { memberName } from '../friends/friendService.ts';

const withLike = (entry: FeedEntry): FeedEntry =>
  entry.liked_by_me ? entry : { ...entry, begeni: entry.begeni + 1, liked_by_me: true };

/** The server counts the same words of one user once. */
const withComment = (entry: FeedEntry, added: FeedComment): FeedEntry =>
  entry.yorumlar.some(({ user_id, comment }) => user_id === added.user_id && comment === added.comment)
    ? entry
    : { ...entry, yorum_sayisi: entry.yorum_sayisi + 1, yorumlar: [...entry.yorumlar.slice(-2), added] };

/**
 * An entry with the user's like and comments. They show at once, laid over the entry while they are being sent, so a
 * refusal leaves it exactly as it was.
 */
export function useReactions(loaded: FeedEntry, user: UserInfo) {
  const { t } = useTranslation();
  const [entry, setEntry] = useState(loaded);
  const [lastLoaded, setLastLoaded] = useState(loaded);
  const [isLiking, setLiking] = useState(false);
  const [sending, setSending] = useState<FeedComment>();
  const [draft, setDraft] = useState('');
  if (loaded !== lastLoaded) {
    setLastLoaded(loaded);
    setEntry(loaded);
  }

  const likePost = async () => {
    setLiking(true);
    try {
      const answer = await likeSocialFeedItem(entry);
      setEntry((now) => ({ ...withLike(now), ...(answer?.begeni !== undefined && { begeni: answer.begeni }) }));
    } catch {
      void phone.dialogs.alert(t('common.appName'), t('socialFeed.likeFailed'));
    }
    setLiking(false);
  };

  const submitComment = async () => {
    const comment = draft.trim();
    if (!comment || sending) return;
    const now = new Date();
    const added = {
      id: `temp-${now.getTime()}`,
      user_id: user.id,
      user_name: memberName(user),
      comment,
      created_at: now.toISOString(),
    };
    setSending(added);
    setDraft('');
    try {
      const { yorumlar, yorum_sayisi = 0 } = (await commentOnSocialFeedItem(entry, comment)) ?? {};
      setEntry((before) => (yorumlar ? { ...before, yorumlar, yorum_sayisi } : withComment(before, added)));
    } catch {
      setDraft((typedSince) => `${comment} ${typedSince}`.trim());
      void phone.dialogs.alert(t('common.appName'), t('socialFeed.commentFailed'));
    }
    setSending(undefined);
  };

  const liked = isLiking ? withLike(entry) : entry;
  return {
    entry: sending ? withComment(liked, sending) : liked,
    draft,
    setDraft,
    isCommenting: sending !== undefined,
    likePost,
    submitComment,
  };
}
