import { type Alarm, isMedicine } from './alarmRules.ts';

export type Occasion = Partial<Pick<Alarm, 'id' | 'at' | 'silent'>>;

/**
 * For the page and the service worker. The browser has no channels, so each notice says how it sounds. One that says the
 * same again takes the place of the last.
 */
export const noticeOptions = (
  title: string,
  body: string,
  data: Record<string, string>,
  { id = `${title}\n${body}`, at, silent }: Occasion = {},
) => ({
  body,
  icon: '/icon-192.png',
  badge: '/badge.png',
  tag: id,
  renotify: true, // a notice that replaces another is otherwise silent
  timestamp: at,
  ...(silent ? { silent } : { vibrate: [220, 120, 220] }),
  data,
});

/** What the voice coach is handed of an alarm that has rung, so that it speaks and shows no second notice. */
export function forTheCoach(alarm: Alarm, composed: string | null = null): Record<string, string> {
  const own = isMedicine(alarm)
    ? { voiceEventKey: 'onMedicationDue', voiceMessage: alarm.message }
    : (alarm.userInfo ?? { voiceEventKey: 'onWaterReminderNeeded' }); // all other alarms are these
  let params = {};
  try {
    params = JSON.parse(alarm.userInfo?.voiceParams ?? '{}');
  } catch {
    // whatever it was, the notice is on the screen
  }
  const voiceParams = JSON.stringify({ ...params, skipNotificationOutput: true });
  return { ...own, ...(composed && { voiceMessage: composed }), voiceParams };
}
