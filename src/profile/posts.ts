import { createSocialEvent, type FeedEntry } from '../core/clients/social.ts';
import { getBusinessDayKey } from '../core/day/businessDay.ts';
import { saveStory } from '../core/records/social/stories.ts';
import { getCurrentUser } from '../core/session/session.ts';
import { inTime } from '../core/sync/remote.ts';
import { newestFirst, uniqueBy } from '../core/sync/rowList.ts';
import { syncPendingIfConfigured } from '../core/sync/syncQueue.ts';
import type { ChallengeInput } from '../social/challenges/challengeRules.ts';
import { createChallenge } from '../social/challenges/challengeService.ts';
import { fetchFeed } from '../social/feed/feedService.ts';
import { memberName } from '../social/friends/friendService.ts';

// What the user posts to the feed, and what comes back. The feed parses the fixed endings of `action`.

const INBOX_DAYS = 3;
const INBOX_SIZE = 8;

/** Resolves once the phone has the story; the feed's event follows in the background. */
export async function publishStory(title: string, story: string): Promise<void> {
  const user = await getCurrentUser();
  await saveStory({ userId: user.id, userName: memberName(user), title, story, rating: 5 });
  void createSocialEvent({
    eventType: 'story_published',
    action: `${title} baslikli basari hikayesini paylasti`,
    points: 10,
    referenceKey: `story_published:${user.id}:${Date.now()}`,
  });
}

/** Creates a challenge for all active friends and tells the feed. `onAnnounced` follows when the feed has it or it is queued. */
export async function publishChallenge(input: ChallengeInput, onAnnounced: () => void): Promise<boolean> {
  const challenge = await createChallenge(input);
  if (!challenge) return false;
  void createSocialEvent({
    eventType: 'challenge_created',
    action: `${challenge.title} challenge'ini olusturdu`,
    points: 15,
    referenceKey: `challenge_created:${challenge.creatorUserId}:${Date.now()}`,
  }).then(onAnnounced);
  return true;
}

/** The user's own entries of the last three days, newest first. Rejects when the server cannot be asked. */
export async function fetchOwnFeed(userId: string, limit = INBOX_SIZE): Promise<FeedEntry[]> {
  await inTime(syncPendingIfConfigured()); // a post of a moment ago may still wait
  const now = new Date();
  const days = Array.from({ length: INBOX_DAYS }, (_, ago) =>
    getBusinessDayKey(new Date(now.getFullYear(), now.getMonth(), now.getDate() - ago, 12)),
  );
  const entries = (await Promise.all(days.map((day) => fetchFeed(userId, day)))).flat();
  const own = newestFirst(
    entries.filter(({ user_id }) => user_id === userId),
    ({ tarih }) => tarih,
  );
  return uniqueBy(own, ({ feed_type, feed_id }) => `${feed_type}:${feed_id}`).slice(0, limit);
}
