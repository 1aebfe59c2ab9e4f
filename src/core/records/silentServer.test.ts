/*
 * Checks how the record readers and two social calls behave while the server stays silent. The
 * phone is signed in as user 7, has an empty in-memory store and reports a connection, and `fetch`
 * never settles. The local readers must finish without a single request. The others must end by
 * themselves within 2.5 seconds, measured on a fake clock that moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { createSocialEvent, likeSocialFeedItem } from '../clients/social.ts';
import { setUserInfo } from '../session/session.ts';
import { getLocalWalkHistoryForUser, getWalkHistoryForUser } from './activity/walkHistory.ts';
import { getBodyMetrics, getCachedBodyMetrics } from './body/bodyMetrics.ts';
import { getCaloriesOfToday } from './daily/dailyStats.ts';
import {
  getDaySteps,
  getLocalRecentHealthMetricSnapshots,
  getRecentHealthMetricSnapshots,
} from './daily/healthMetrics.ts';
import { getDailyMetricTrend, getLocalDailyMetricTrend } from './daily/metricTrend.ts';
import { getLocalVelmoraScore, getVelmoraScore } from './daily/scoreLedger.ts';
import { getFoodBasketDailySummaries, getLocalFoodBasketDailySummaries } from './games/gameSessions.ts';
import { getCalorieGoal, getLocalCalorieGoal } from './nutrition/calorieGoal.ts';
import { getEmergencySettings, getLocalEmergencySettings } from './safety/emergencySettings.ts';
import { getFriendChallengeLeaderboard, getLocalFriendChallengeLeaderboard } from './social/friendChallenges.ts';
import { getLocalFriendInviteProfile } from './social/friendProfile.ts';
import { getFriendLinks } from './social/friends.ts';

// Hoisted above the imports, so that modules which look at `location` while they load already find
// an origin.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * With a promise that never settles, only a time limit in the called code can end the wait.
 */
const fetch = vi.fn(() => new Promise(() => {}));
beforeEach(async () => {
  vi.useFakeTimers();
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => true };
  vi.stubGlobal('fetch', fetch.mockClear());
  await setUserInfo({ id: '7', email: 'a@b.org' });
});
afterEach(() => void vi.useRealTimers());

test('the local readers ask no server', async () => {
  const readers = [
    getLocalWalkHistoryForUser,
    getCachedBodyMetrics,
    getCaloriesOfToday,
    getDaySteps,
    getLocalVelmoraScore,
    getLocalFoodBasketDailySummaries,
    getLocalCalorieGoal,
    getLocalEmergencySettings,
    getLocalFriendChallengeLeaderboard,
    getLocalFriendInviteProfile,
  ];
  // The clock stands still here, so a reader that waited for a timer would hang the test.
  for (const read of readers) await read('7');
  await getLocalDailyMetricTrend('7', 'steps', 7);
  await getLocalRecentHealthMetricSnapshots('7', 'heart_rate');
  // Gives a request that was put off by a timer the chance to show before the check.
  await vi.advanceTimersByTimeAsync(5000);
  expect(fetch).not.toHaveBeenCalled();
});

test.each(
  Object.entries<(userId: string) => Promise<unknown>>({
    getWalkHistoryForUser,
    getBodyMetrics,
    getVelmoraScore,
    getFoodBasketDailySummaries,
    getCalorieGoal,
    getEmergencySettings,
    getFriendChallengeLeaderboard,
    getFriendLinks,
    trend: (userId) => getDailyMetricTrend(userId, 'steps'),
    heartRates: (userId) => getRecentHealthMetricSnapshots(userId, 'heart_rate'),
    event: () => createSocialEvent({ eventType: 'walk_started', action: 'a', points: 1, referenceKey: 'k' }),
    like: () => likeSocialFeedItem({ feed_type: 'story', feed_id: 1 }),
  }),
)('%s waits 2.5 s at most for a server that never answers', async (_, call) => {
  const ended = vi.fn();
  // Only fulfilment calls `ended`, so a call that rejects fails the test as well.
  void call('7').then(ended);
  await vi.advanceTimersByTimeAsync(2500);
  expect(ended).toHaveBeenCalled();
});
