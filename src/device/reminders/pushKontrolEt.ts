import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { getCachedBodyMetrics } from '../../core/records/body/bodyMetrics.ts';
import { getGunlukVeriler } from '../../core/records/daily/dailyStats.ts';
import { DEFAULT_WATER_TARGET } from '../../core/records/daily/dailySummary.ts';
import { shouldSendBreathMonthlyReminder } from '../../core/records/habits/breathSessions.ts';
import { getLocalCalorieGoal } from '../../core/records/nutrition/calorieGoal.ts';
import { getUserInfo, type UserInfo } from '../../core/session/session.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { hesaplaBMI } from '../../shared/bodyMassIndex.ts';
import { parseDecimal } from '../../shared/numbers.ts';
import { getDailySteps } from '../health/dailySteps.ts';
import { canShowNotices } from '../noticePermission.ts';
import { VOICE_CHANNEL, VoiceNotificationService } from '../voice/VoiceNotificationService.ts';
import { type DayFigures, type ProgressNotice, progressNotices, stampOf, wasTold } from './progressRules.ts';

export const DEFAULT_CHANNEL = 'velmora-default';

/** What the day's figures leave out as long as nothing is recorded. */
const EMPTY_DAY = { adim: 0, su: 0, hedefSu: DEFAULT_WATER_TARGET, kalori: 0 };

/** From the last weighing. The user record only knows what a sign-in has told, and in the demo a sample. */
async function readBmi(id: string, user: UserInfo): Promise<number> {
  const { kilo, boy } = user.demo ? { kilo: 0, boy: 0 } : user;
  const { currentWeight, heightCm } = await getCachedBodyMetrics(id);
  return Number(hesaplaBMI(parseDecimal(currentWeight) || kilo, parseDecimal(heightCm) || boy));
}

async function readDay(userId?: string): Promise<DayFigures> {
  const user = await getUserInfo();
  const id = userId?.trim() || user.id;
  const [recorded, goal, bmi, counted, isBreathingBehind] = await Promise.all([
    getGunlukVeriler(id),
    getLocalCalorieGoal(id),
    readBmi(id, user),
    getDailySteps().catch(() => 0),
    shouldSendBreathMonthlyReminder(id).catch(() => false),
  ]);
  const day = { ...EMPTY_DAY, ...recorded };
  return {
    userId: id,
    water: day.su,
    waterTarget: day.hedefSu,
    steps: Math.max(day.adim, counted), // the last steps may not be recorded yet
    calories: day.kalori,
    calorieTarget: goal.value,
    bmi,
    isBreathingBehind,
  };
}

/** Shows the notice unless it was told lately, and returns whether it did. It counts as told only once it could be shown. */
const tell = ({ marker, textKey, isSpoken }: ProgressNotice): Promise<boolean> =>
  phone.store.inTurn(marker, async () => {
    const now = new Date();
    const told = await phone.store.get(marker).catch(() => null);
    if (wasTold(marker, told, now)) return false;
    const text = i18n.t(textKey);
    await phone.notifications?.show?.({
      channelId: isSpoken ? VOICE_CHANNEL : DEFAULT_CHANNEL,
      title: 'Velmora',
      message: text,
    });
    await phone.store.set(marker, stampOf(marker, now));
    if (isSpoken) VoiceNotificationService.playUnaskedMessage(text).catch(() => {});
    return true;
  });

/** Tells the user how the day stands against its targets. Returns the number of notices shown; never fails. */
export async function pushKontrolEt(userId?: string): Promise<number> {
  const isSameUser = sameUserSince();
  let shownCount = 0;
  try {
    if (!phone.notifications?.show || !(await canShowNotices())) return 0; // told once they can be seen
    const [day] = await Promise.all([readDay(userId), textsReady()]);
    for (const notice of progressNotices(day, new Date())) if (isSameUser() && (await tell(notice))) shownCount += 1;
  } catch (error) {
    console.warn('pushKontrolEt hata:', error);
  }
  return shownCount;
}
