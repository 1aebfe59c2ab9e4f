import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { getLatestHealthMetricSnapshot } from '../../core/records/daily/healthMetrics.ts';
import { isSessionClosed } from '../../core/session/closedSession.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { changeValues, readOptionalJSON, type Slot } from '../../core/store/json.ts';
import { phone } from '../../phone/index.ts';
import { VOICE_CHANNEL } from '../voice/VoiceNotificationService.ts';
import { VoiceSettingsManager } from '../voice/VoiceSettingsManager.ts';

export interface WaterReminderSettings {
  /** 0: no reminders. */
  intervalHours: 0 | 1 | 2 | 3;
  /** The hour of the day, 0 to 23, from which the intervals are counted; they go on day and night. */
  startHour: number;
}

const INTERVAL: Slot<unknown> = { key: 'waterReminderIntervalHours', initial: null };
const START: Slot<unknown> = { key: 'waterReminderStartHour', initial: null };

const SLOT_IDS = Array.from({ length: 48 }, (_, i) => String(41_000 + i));
const HOUR_MS = 3_600_000;

export const normalizeWaterReminder = (intervalHours: unknown, startHour: unknown): WaterReminderSettings => ({
  intervalHours: [1, 2, 3].includes(intervalHours as number) ? (intervalHours as 1 | 2 | 3) : 0,
  startHour:
    Number.isInteger(startHour) && (startHour as number) >= 0 && (startHour as number) < 24 ? (startHour as number) : 8,
});

/**
 * The times of the next reminders, each later than now. They say that no water was logged for an interval, so the first
 * one leaves that much time after the last glass.
 */
export function waterReminderTimes(
  { intervalHours, startHour }: WaterReminderSettings,
  now: Date,
  lastGlassAt = 0,
): number[] {
  if (intervalHours === 0) return [];
  const step = intervalHours * HOUR_MS;
  const start = new Date(now).setHours(startHour, 0, 0, 0);
  const after = Math.max(now.getTime(), lastGlassAt + step - 1);
  const first = start + Math.max(0, Math.floor((after - start) / step) + 1) * step;
  return SLOT_IDS.map((_, i) => first + i * step);
}

export async function getWaterReminderSettings(): Promise<WaterReminderSettings> {
  const [interval, start] = await Promise.all([readOptionalJSON(INTERVAL.key), readOptionalJSON(START.key)]);
  return normalizeWaterReminder(interval, start);
}

/** Returns the settings that hold from now on: the old ones when the new ones could not be stored. */
export async function updateWaterReminderSettings(
  changes: Partial<WaterReminderSettings>,
): Promise<WaterReminderSettings> {
  try {
    await changeValues<[unknown, unknown]>([INTERVAL, START], (interval, start) => {
      const settings = normalizeWaterReminder(changes.intervalHours ?? interval, changes.startHour ?? start);
      return [settings.intervalHours, settings.startHour];
    });
  } catch (error) {
    console.warn('[Water] reminder settings not stored:', error);
  }
  await refreshWaterReminderSchedule().catch((error) => console.warn('[Water] reminders not planned:', error));
  return getWaterReminderSettings();
}

async function readLastGlassTime(): Promise<number> {
  const { id } = await getUserInfo();
  const glasses = await getLatestHealthMetricSnapshot(id, 'water').catch(() => null);
  return glasses?.value ? Date.parse(glasses.recordedAt) : 0;
}

/** Reschedules the reminders from the next full interval on. The phone gathers what is asked of it here into one write. */
export async function refreshWaterReminderSchedule(): Promise<void> {
  const { notifications } = phone;
  if (!notifications?.show || !notifications.cancelScheduled || !notifications.schedule) return;
  const isSameUser = sameUserSince();
  const settings = await getWaterReminderSettings();
  if (!isSameUser()) return;
  if (settings.intervalHours === 0 || isSessionClosed()) return cancelWaterReminders();
  const [lastGlassAt] = await Promise.all([readLastGlassTime(), textsReady(), VoiceSettingsManager.init()]);
  if (!isSameUser()) return;
  // Each new one takes the place of the old one with its id.
  const times = waterReminderTimes(settings, new Date(), lastGlassAt);
  await Promise.allSettled(times.map((at, i) => planSlot(SLOT_IDS[i] as string, at, settings.intervalHours)));
}

function planSlot(id: string, at: number, intervalHours: number): Promise<unknown> | undefined {
  const text = i18n.t(intervalHours === 1 ? 'app.reminders.waterHourly' : 'app.reminders.water', {
    hours: intervalHours,
  });
  // Only the app can plan further ones, and whoever relies on them must know.
  const message = id === SLOT_IDS.at(-1) ? `${text} ${i18n.t('app.reminders.waterLast')}` : text;
  const { MedicationVoiceAlarm: alarms, notifications } = phone;
  if (phone.apiLevel >= 31 && alarms?.scheduleWithNotification) {
    const silent = VoiceSettingsManager.isInQuietHours(new Date(at));
    return alarms.scheduleWithNotification(id, message, at, 'Velmora', VOICE_CHANNEL, { silent, tag: 'water' });
  }
  const voiceParams = { intervalHours, scheduledHour: new Date(at).getHours(), skipNotificationOutput: true };
  const userInfo = { voiceEventKey: 'onWaterReminderNeeded', voiceParams: JSON.stringify(voiceParams) };
  return notifications?.schedule?.({ id, channelId: VOICE_CHANNEL, title: 'Velmora', message, at, userInfo });
}

export async function cancelWaterReminders(): Promise<void> {
  await Promise.allSettled(
    SLOT_IDS.flatMap((id) => [phone.notifications?.cancelScheduled?.(id), phone.MedicationVoiceAlarm?.cancel?.(id)]),
  );
}
