import { fetchDayTrends, getLocalDayTrends } from '../../core/records/daily/dayTrends.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { readBodyMetrics } from '../../vitals/weight/weightService.ts';
import { refreshWellnessDay } from '../wellnessDay.ts';

const A_YEAR = { steps: 365, sleep: 365, water: 365, heart_rate: 365, score: 365 };

/** From the phone alone. */
export async function readVieSources(user: UserInfo) {
  const [trends, body] = await Promise.all([getLocalDayTrends(user.id, A_YEAR), readBodyMetrics(user)]);
  return { trends, body, readAt: Date.now() };
}

/** Fetches today's records into the store. Returns the server's past days. */
export async function refreshVieSources({ id }: UserInfo) {
  const [trends] = await Promise.all([fetchDayTrends(id, A_YEAR), refreshWellnessDay(id)]);
  return trends;
}
