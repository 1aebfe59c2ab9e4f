import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { getGunlukVeriler } from '../../core/records/daily/dailyStats.ts';
import { shouldSendBreathMonthlyReminder } from '../../core/records/habits/breathSessions.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { hesaplaBMI } from '../bodyMassIndex.ts';
import { getDailySteps } from '../health/dailySteps.ts';
import { canShowNotices } from '../noticePermission.ts';
import { VOICE_CHANNEL, VoiceNotificationService } from '../voice/VoiceNotificationService.ts';
import { type DayFigures, type ProgressNotice, progressNotices, stampOf, wasTold } from './progressRules.ts';

export const DEFAULT_CHANNEL = 'velmora-default';

/** What the day's figures leave out as long as nothing is recorded. */
const EMPTY_DAY = { adim: 0, su: 0, hedefSu: 15, kalori: 0, hedefKalori: 2000 };

async function readDay(userId?: string, bmi?: number): Promise<DayFigures> {
  const user = await getUserInfo();
  const id = userId?.trim() || user.id;
  const [recorded, counted, isBreathingBehind] = await Promise.all([
    getGunlukVeriler(id),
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
    calorieTarget: day.hedefKalori,
    bmi: bmi ?? Number(hesaplaBMI(user.kilo, user.boy)),
    isBreathingBehind,
  };
}

/** Shows the notice unless it was told lately. It counts as told only once it could be shown. */
const tell = ({ marker, textKey, isSpoken }: ProgressNotice): Promise<void> =>
  phone.store.inTurn(marker, async () => {
    const now = new Date();
    const told = await phone.store.get(marker).catch(() => null);
    if (wasTold(marker, told, now)) return;
    const text = i18n.t(textKey);
    await phone.notifications?.show?.({
      channelId: isSpoken ? VOICE_CHANNEL : DEFAULT_CHANNEL,
      title: 'Velmora',
      message: text,
    });
    await phone.store.set(marker, stampOf(marker, now));
    if (isSpoken) VoiceNotificationService.playUnaskedMessage(text).catch(() => {});
  });

/** Tells the user how the day stands against its targets. `bmi` replaces the one of the user record. */
export async function pushKontrolEt(userId?: string, bmi?: number): Promise<void> {
  const isSameUser = sameUserSince();
  try {
    if (!phone.notifications?.show || !(await canShowNotices())) return; // told once they can be seen
    const [day] = await Promise.all([readDay(userId, bmi), textsReady()]);
    for (const notice of progressNotices(day, new Date())) if (isSameUser()) await tell(notice);
  } catch (error) {
    console.warn('pushKontrolEt hata:', error);
  }
}
