import { formatNumber } from '../../core/i18n/format.ts';
import { getDaySteps, getTodayFigure } from '../../core/records/daily/healthMetrics.ts';
import { getLocalWaterGlasses } from '../../core/records/habits/waterDay.ts';
import { isSessionClosed } from '../../core/session/closedSession.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { readNotice, type VoiceNotificationPayload } from './noticeContent.ts';
import { VOICE_CHANNEL, VoiceNotificationService } from './VoiceNotificationService.ts';
import { VoiceSettingsManager } from './VoiceSettingsManager.ts';
import { VOICE_EVENT_DEFINITIONS, type VoiceEventParams } from './voiceEvents.ts';
import { VoiceMessageResolver } from './voiceMessages.ts';
import type { VoiceSettings } from './voiceSettings.ts';

const MORNING = {
  id: 'voice-summary-morning',
  eventKey: 'onMorningSummaryReady',
  time: [8, 0],
  isWanted: (settings: VoiceSettings) => settings.morningSummaryEnabled,
} as const;
const EVENING = {
  id: 'voice-summary-evening',
  eventKey: 'onEveningSummaryReady',
  time: [20, 30],
  isWanted: (settings: VoiceSettings) => settings.eveningSummaryEnabled,
} as const;
const SUMMARIES = [MORNING, EVENING];
type Summary = (typeof SUMMARIES)[number];

function timeOfSummary({ time: [hour, minute] }: Summary, day: Date): Date {
  const time = new Date(day);
  time.setHours(hour, minute, 0, 0);
  return time;
}

function nextTimeOfSummary(summary: Summary, now = new Date()): Date {
  const today = timeOfSummary(summary, now);
  if (today > now) return today;
  const tomorrow = new Date(now);
  tomorrow.setDate(now.getDate() + 1);
  return timeOfSummary(summary, tomorrow);
}

/** One that comes up before its hour was planned for an earlier day, whose figures are gone. */
const isOfEarlierDay = (summary: Summary, now = new Date()) => timeOfSummary(summary, now) > now;

const textOf = async (summary: Summary, userId: string) =>
  VoiceMessageResolver.resolve(summary.eventKey, await ReminderEngine.buildSummaryParams(userId));

/** Plans the summary's next notice, or takes it back when the user does not want it. */
async function plan(summary: Summary, userId: string, isSameUser: () => boolean): Promise<void> {
  const message = await textOf(summary, userId);
  const settings = VoiceSettingsManager.getSettings();
  const { notifications } = phone;
  const isOff = !settings.enabled || settings.notificationMode === 'off' || isSessionClosed();
  if (!isSameUser()) return;
  if (isOff || !summary.isWanted(settings)) return notifications?.cancelScheduled?.(summary.id);
  // Takes the place of the one planned before.
  await notifications?.schedule?.({
    id: summary.id,
    at: nextTimeOfSummary(summary).getTime(),
    channelId: VOICE_CHANNEL,
    title: 'Velmora',
    message,
    tag: summary.id,
    userInfo: { voiceEventKey: summary.eventKey },
  });
}

/** The morning and the evening summary of the day. */
export const ReminderEngine = {
  /** The figures that the screens show. Steps and distance are left out until some were measured. */
  async buildSummaryParams(userId: string): Promise<VoiceEventParams> {
    const [steps, water, distance] = await Promise.all([
      getDaySteps(userId),
      getLocalWaterGlasses(userId),
      getTodayFigure(userId, 'distance_km'),
    ]);
    return {
      steps: Math.round(steps) || undefined,
      water: Math.round(water),
      distance: distance > 0 ? formatNumber(distance, 1) : undefined,
    };
  },

  async refreshDailySummarySchedules(userId = '0'): Promise<void> {
    const isSameUser = sameUserSince();
    await VoiceSettingsManager.init();
    if (!phone.notifications?.schedule || !phone.notifications.cancelScheduled) {
      return console.warn('[Voice] this phone cannot plan notices');
    }
    await Promise.all(SUMMARIES.map((summary) => plan(summary, userId, isSameUser)));
  },

  async cancelDailySummaries(): Promise<void> {
    await Promise.all(SUMMARIES.map(({ id }) => phone.notifications?.cancelScheduled?.(id)));
  },

  /**
   * What a summary says at the moment when it shows, which is also when the next one is planned. False when it has come
   * too late, null for all other notices.
   */
  async composeNotice(id: string): Promise<string | null | false> {
    const summary = SUMMARIES.find((one) => one.id === id);
    if (!summary) return null;
    const isSameUser = sameUserSince();
    await VoiceSettingsManager.init();
    const { id: userId } = await getUserInfo();
    await plan(summary, userId, isSameUser).catch((error) => console.warn('[Voice] next summary not planned', error));
    if (isOfEarlierDay(summary) || !isSameUser() || isSessionClosed()) return false;
    return textOf(summary, userId);
  },

  /** Speaks a summary whose notice the user has opened, unless it was heard already. False for all other notices. */
  async openSummary(notice: VoiceNotificationPayload): Promise<boolean> {
    const { eventKey, message } = readNotice(notice);
    const summary = SUMMARIES.find((one) => one.eventKey === eventKey);
    if (!summary || message) return false;
    const { cooldownSeconds } = VOICE_EVENT_DEFINITIONS[summary.eventKey];
    if (isOfEarlierDay(summary) || (await VoiceSettingsManager.wasRecentlySpoken(summary.eventKey, cooldownSeconds))) {
      return true;
    }
    const { id: userId } = await getUserInfo();
    const figures = await ReminderEngine.buildSummaryParams(userId);
    await VoiceNotificationService.emit(summary.eventKey, { ...figures, skipNotificationOutput: true });
    return true;
  },
};
