import i18next from 'i18next';
import { phone } from '../../phone/index.ts';
import { isDemoId } from '../../shared/demoUser.ts';
import { hasConfiguredApiUrl } from '../config/config.ts';
import { getBusinessDayKey } from '../day/businessDay.ts';
import { getUserInfo } from '../session/session.ts';
import { endpoint, inTime } from '../sync/remote.ts';
import { warnRefused } from '../sync/settle.ts';
import { enqueueSyncOperation } from '../sync/syncQueue.ts';
import { type Reply, request } from './request.ts';

/** An event of the day has one key, so that the feed tells it once. */
export const buildDailySocialReference = (userId: string, prefix: string) =>
  `${prefix}:${userId}:${getBusinessDayKey()}`;

export interface SocialEvent {
  eventType: string;
  /** The sentence for the feed. */
  action: string;
  points: number;
  /** Of several events with one key the feed shows the first. */
  referenceKey: string;
  content?: string;
  platform?: string;
}

/** What the like and comment writers read of a feed entry. */
export interface SocialFeedItem {
  feed_type: string;
  feed_id: string | number;
}

export interface FeedComment {
  id: string;
  user_id: string;
  user_name: string;
  comment: string;
  created_at: string;
}

/** An entry as the feed lists it. */
export interface FeedEntry extends SocialFeedItem {
  id: string;
  user_id: string;
  user_name: string;
  /** A Turkish phrase, translated for display only. */
  action: string;
  event_type?: string;
  /** Points. */
  puan: number;
  /** Likes. */
  begeni: number;
  liked_by_me: boolean;
  /** The number of all comments; `yorumlar` holds the latest, newest last. */
  yorum_sayisi: number;
  yorumlar: FeedComment[];
  tarih: string;
}

export interface SocialAnswer {
  success?: boolean;
  message?: string;
  /** The phone keeps the write and sends it later. */
  queued?: boolean;
}

export interface LikeAnswer extends SocialAnswer {
  begeni?: number;
  liked_by_me?: boolean;
}

export interface CommentAnswer extends SocialAnswer {
  yorum_sayisi?: number;
  yorumlar?: FeedComment[];
}

interface Writer {
  userId: string;
  userName: string;
}

interface Write {
  entity: string;
  path: string;
  dedupeKey?: string;
  body: object;
}

/** The reply; null when none came in time, or when a retry may succeed. The backend ignores repeats. */
async function post<Answer>({ path, body }: Write): Promise<Reply<Answer> | null> {
  if (!hasConfiguredApiUrl()) return null;
  const reply = await inTime(request<Answer>(path, { method: 'POST', body }));
  if (!reply || (reply.ok && reply.data === null)) return null; // a maintenance page is no answer
  return reply.status !== 401 && reply.status < 500 ? reply : null;
}

/**
 * Posts what the signed-in user does, and queues what may succeed later. Rejects when the backend refuses it. The demo
 * user's writes go nowhere.
 */
async function write<Answer extends SocialAnswer>(build: (writer: Writer) => Write): Promise<Answer | null> {
  const user = await getUserInfo();
  const userId = user.id.trim();
  if (userId === '' || isDemoId(userId)) return null;
  const made = build({ userId, userName: user.name.trim() || 'Velmora Uyesi' });
  const reply = await post<Answer>(made);
  if (reply?.ok && reply.data?.success !== false) return reply.data;
  if (reply) {
    warnRefused(made.path, reply.data?.message);
    throw new Error(reply.data?.message || `HTTP ${reply.status}`);
  }
  const { entity, path, dedupeKey, body } = made;
  await enqueueSyncOperation({ entity, operation: 'create', dedupeKey, endpoint: path, payload: { ...body } });
  return { success: true, queued: true } as Answer;
}

const orNull = (tag: string) => (error: unknown) => {
  console.warn(tag, error);
  return null;
};

/** Tells the friends' feed what the user did. Never rejects. */
export const createSocialEvent = (event: SocialEvent): Promise<SocialAnswer | null> =>
  write<SocialAnswer>(({ userId, userName }) => ({
    entity: 'social_event',
    path: endpoint('social_event', 'create'),
    dedupeKey: event.referenceKey,
    body: {
      userId,
      userName,
      eventType: event.eventType,
      action: event.action,
      points: Number(event.points) || 0,
      referenceKey: event.referenceKey,
      content: event.content,
      platform: event.platform,
      createdAt: new Date().toISOString(),
    },
  })).catch(orNull('[Social] event not recorded:'));

/** Records that the user shared something outside the app. Never rejects. */
export const createSocialShare = (platform: string, icerik: string): Promise<SocialAnswer | null> =>
  write<SocialAnswer>(({ userId, userName }) => {
    const now = new Date();
    return {
      entity: 'social_share',
      path: '/endpoints/sosyal_paylas.php',
      body: {
        user_id: userId,
        user_name: userName,
        platform,
        icerik,
        action: `${platform} paylasimi yapti`,
        referenceKey: `share:${userId}:${platform}:${now.getTime()}`,
        createdAt: now.toISOString(),
      },
    };
  }).catch(orNull('Sosyal paylaşım başarısız:'));

export async function likeSocialFeedItem({ feed_type, feed_id }: SocialFeedItem): Promise<LikeAnswer | null> {
  const answer = await write<LikeAnswer>(({ userId }) => ({
    entity: 'feed_like',
    path: endpoint('feed_like', 'create'),
    dedupeKey: `feed_like:${feed_type}:${feed_id}:${userId}`,
    body: { feedType: feed_type, feedId: feed_id, userId },
  }));
  return answer?.queued ? { ...answer, liked_by_me: true } : answer;
}

export const commentOnSocialFeedItem = (
  { feed_type, feed_id }: SocialFeedItem,
  comment: string,
): Promise<CommentAnswer | null> =>
  write<CommentAnswer>(({ userId, userName }) => ({
    entity: 'feed_comment',
    path: endpoint('feed_comment', 'create'),
    body: { feedType: feed_type, feedId: feed_id, userId, userName, comment },
  }));

/** Opens the share sheet and records the share, whichever way the user leaves the sheet. Never rejects. */
async function paylas(platform: string, message: string): Promise<void> {
  await phone.share.share({ message, title: i18next.t('app.social.shareSheetTitle', { platform }) }).catch(() => {});
  await createSocialShare(platform, message);
}

const sharing = { paylas };

export const useSosyalPaylasim = () => sharing;
