import { i18n } from '../core/i18n/i18n.ts';
import { ACTIVE_WALK_KEY } from '../core/records/activity/keys.ts';
import { belgeKayitlariniGetir, nextAlarmOf } from '../core/records/meddocs/documents.ts';
import { ACTIVE_ESCALATION_KEY, DETECTION_ON_KEY } from '../core/records/safety/keys.ts';
import { signOut } from '../core/session/endSession.ts';
import { takesOver } from '../core/session/purge.ts';
import { getUserInfo, getUserToken } from '../core/session/session.ts';
import { canUseRemoteData, inTime } from '../core/sync/remote.ts';
import { getSyncQueue, ownerOf, syncPendingIfConfigured } from '../core/sync/syncQueue.ts';
import { getWaterReminderSettings } from '../device/reminders/waterReminders.ts';
import { ask } from '../phone/ask.ts';
import { phone } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';
import { DEMO_LOCAL_STORAGE_USER_ID, isAccountId } from '../shared/demoUser.ts';

/** False for a demo that nobody has opened since the last sign-out: its reminders are planned, but silent. */
async function isRinging(): Promise<boolean> {
  const planned = await logErrors('[Account] alarms not read:', phone.MedicationVoiceAlarm?.plannedAlarms?.());
  return planned?.times.length !== 0;
}

const hasPlannedMedicines = async () =>
  (await belgeKayitlariniGetir()).some(({ ilaclar }) => ilaclar.some(nextAlarmOf));

async function isWatchingForFalls(): Promise<boolean> {
  const [isOn, escalation] = await phone.store.getMany([DETECTION_ON_KEY, ACTIVE_ESCALATION_KEY]);
  return isOn === '1' || (escalation ?? 'null') !== 'null';
}

const isRecordingNight = async () => (await import('../sleep/recording/nightRecording.ts')).isRecordingNight();

/** What runs for the user and ends with the session, by its key under `app.signOut`. Summaries of the day do not count. */
const RUNNING: Record<string, () => boolean | Promise<boolean>> = {
  medicines: async () => (await hasPlannedMedicines()) && isRinging(),
  water: async () => (await getWaterReminderSettings()).intervalHours > 0 && isRinging(),
  falls: isWatchingForFalls,
  night: isRecordingNight,
  walk: async () => Boolean(await phone.store.get(ACTIVE_WALK_KEY)),
};

/** Lists below the heading, given by its key, what stops when the current user leaves; empty when nothing does. */
export async function whatStops(heading: string): Promise<string> {
  const names = Object.keys(RUNNING);
  const running = await Promise.all(
    names.map((name) => logErrors(`[Account] ${name}:`, (async () => RUNNING[name]?.())())),
  );
  const lines = names.filter((_, index) => running[index]).map((name) => `• ${i18n.t(`app.signOut.${name}`)}`);
  return lines.length > 0 ? [i18n.t(heading), ...lines].join('\n') : '';
}

/** Whether writes of the user wait that a sign-out could not send. */
async function hasUnsent(): Promise<boolean> {
  const { id } = await getUserInfo();
  const readWaiting = async () => (await getSyncQueue()).filter(({ payload }) => (ownerOf(payload) ?? id) === id);
  if (!isAccountId(id) || (await readWaiting()).length === 0) return false;
  if (await takesOver(id, DEMO_LOCAL_STORAGE_USER_ID)) return false; // the account is deleted: there is nowhere to send it
  if (!(await getUserToken()) || !(await canUseRemoteData())) return true;
  // What has failed before may do so again. Anything else gets its moment in `signOut`.
  const hasFailed = async () => (await readWaiting()).some(({ retryCount }) => retryCount > 0);
  if (!(await hasFailed())) return false;
  await inTime(syncPendingIfConfigured());
  return hasFailed();
}

/** Tells what a sign-out would stop and leave unsent; empty when neither. */
export async function whatSignOutStops(): Promise<string> {
  const [stops, isUnsent] = await Promise.all([
    whatStops('app.signOut.stops'),
    logErrors('[Account] queue not read:', hasUnsent()),
  ]);
  return [stops, isUnsent && i18n.t('app.signOut.unsent')].filter(Boolean).join('\n\n');
}

/**
 * Signs out, after a question when that would stop something or leave something unsent. `question` is asked in any case.
 * Returns whether the user has left.
 */
export async function askAndSignOut(question = ''): Promise<boolean> {
  const stops = await whatSignOutStops();
  if (question || stops) {
    const logout = i18n.t('settings.logout');
    const isSure = await ask(logout, [question, stops].filter(Boolean).join('\n\n'), [
      { text: i18n.t('common.cancel'), style: 'cancel' },
      { text: logout, style: 'destructive', value: true },
    ]);
    if (!isSure) return false;
  }
  await signOut();
  return true;
}
