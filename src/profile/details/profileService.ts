import { APP_CONFIG } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { readBodyFigures } from '../../core/records/body/bodyFigures.ts';
import { getLocalHeartRates } from '../../core/records/body/heartRates.ts';
import { getDaySteps } from '../../core/records/daily/healthMetrics.ts';
import { getLocalWaterGlasses } from '../../core/records/habits/waterDay.ts';
import { claimWeightDropPopup } from '../../core/records/profile/weightDropPopup.ts';
import { getLastNightSleep } from '../../core/records/sleep/sleep.ts';
import { saveExitRating } from '../../core/records/social/stories.ts';
import { signOut } from '../../core/session/endSession.ts';
import { getCurrentUser, type UserInfo } from '../../core/session/session.ts';
import { endpoint, fetchForUser } from '../../core/sync/remote.ts';
import { pushKontrolEt } from '../../device/reminders/pushKontrolEt.ts';
import { readCalorieDay } from '../../nutrition/daily/calorieDay.ts';
import { logErrors } from '../../shared/async.ts';
import { isLosingAnAim } from '../../shared/bodyMassIndex.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { calculateBmi, figuresOf } from '../../vitals/weight/weightRules.ts';
import { readBodyMetrics } from '../../vitals/weight/weightService.ts';
import { buildProfileShareText, findWeightDrop } from './profileRules.ts';

/** The BMI is 0 without a height or a weight. */
export async function readBmi(user: UserInfo) {
  const [body, figures] = await Promise.all([readBodyMetrics(user), readBodyFigures(user)]);
  const { current, height } = figuresOf(body);
  return { bmi: calculateBmi(current, height), isLosing: isLosingAnAim(figures) };
}

/** Shows the progress notices that are due. */
export const kontrolEtVeBildir = ({ id }: UserInfo) => pushKontrolEt(id);

/** The text that the user shares, with the figures as they stand now. */
export async function readShareText(user: UserInfo, lostKg?: number): Promise<string> {
  const [body, steps, glasses, sleep, { consumed, target }, heartRates] = await Promise.all([
    readBmi(user),
    getDaySteps(user.id),
    getLocalWaterGlasses(user.id),
    getLastNightSleep(user.id),
    readCalorieDay(user.id),
    getLocalHeartRates(user.id),
  ]);
  const figures = {
    ...{ ...body, lostKg, steps, glasses },
    sleepHours: sleep?.hours ?? 0,
    calories: consumed,
    calorieTarget: target,
    heartRate: heartRates.at(-1)?.bpm ?? 0,
  };
  return buildProfileShareText(figures, APP_CONFIG.sharedUrl, i18n.t);
}

/** The share text for a weight drop that has not been congratulated yet, else null. */
export async function takeCongratulation(user: UserInfo): Promise<string | null> {
  const drop = findWeightDrop(await readBodyMetrics(user), Date.now());
  return drop && (await claimWeightDropPopup(drop.recordedAt)) ? readShareText(user, drop.lostKg) : null;
}

/** By the points of the last 7 days. A user without points has no place. */
export interface Ranks {
  podiumTop3: { id: string; name: string }[];
  podiumRank?: number;
  globalRank?: number;
}

/** Rejects when the server cannot be asked. */
export async function fetchRanks(userId: string): Promise<Ranks> {
  if (!isAccountId(userId)) return { podiumTop3: [] };
  const ask = (path: string) =>
    fetchForUser<{ top3?: Ranks['podiumTop3']; sira?: number }>(userId, path, '[Profile] ranks not fetched:');
  const [podium, world] = await Promise.all([
    ask(endpoint('podium', 'get', { user_id: userId })),
    ask(`/endpoints/leaderboard.php?${new URLSearchParams({ scope: 'global', user_id: userId })}`),
  ]);
  if (!podium && !world) throw new Error('No ranks');
  return { podiumTop3: podium?.top3 ?? [], podiumRank: podium?.sira, globalRank: world?.sira };
}

/** Signs out in any case, after the rating has had its chance to be sent. Returns whether the rating was stored. */
export async function rateAndSignOut(rating: number): Promise<boolean> {
  const { id } = await getCurrentUser();
  const saved = await logErrors(
    'Cikis puani kaydedilemedi, cikis devam ediyor:',
    saveExitRating({ userId: id, rating }),
  );
  await signOut();
  return saved !== undefined;
}
