import type { FeedEntry } from '../../core/clients/social.ts';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { fetchForUser } from '../../core/sync/remote.ts';
import { isAccountId } from '../../shared/demoUser.ts';

/** What the user and the active friends did on a day, newest first. Rejects when the server cannot be asked. */
export async function fetchFeed(userId: string, dayKey = getBusinessDayKey()): Promise<FeedEntry[]> {
  if (!isAccountId(userId)) return [];
  const path = `/endpoints/feed.php?${new URLSearchParams({ user_id: userId, day_key: dayKey })}`;
  const reply = await fetchForUser<{ feed?: FeedEntry[] }>(userId, path, 'Sosyal akis yuklenemedi:');
  if (!reply) throw new Error('Feed alinamadi');
  return Array.isArray(reply.feed) ? reply.feed.filter(({ tarih }) => getBusinessDayKey(tarih) === dayKey) : [];
}
