import { watchDayChange } from '../../core/day/dayChange.ts';
import type { Job } from '../../core/session/jobs.ts';
import { followOtherTabs } from '../../core/session/otherTabs.ts';
import { resumePayment } from '../../nutrition/donation/paymentLink.ts';
import { phone } from '../../phone/index.ts';
import { resumeSafetyIfNeeded, resumeSafetyInFront } from '../../safety/resumeIfNeeded.ts';
import { logErrors } from '../../shared/async.ts';
import { openInvitation } from '../account/invitationLink.ts';
import { watchRefusedSession } from '../account/refusedSession.ts';
import { resumeSignIn } from '../account/signInLink.ts';
import { routeTable } from './routeTable.ts';
import { reportStorageProblems } from './storageProblems.ts';
import { offerNeededUpdates, offerUpdates, warnWhileInstalling } from './updates.ts';

/** The delay of jobs that can wait until the first screen is usable. */
const FIRST_SCREEN_MS = 1500;

const flush = async () => (await import('../../core/sync/syncQueue.ts')).syncPendingIfConfigured();
const flushOnReconnect = () =>
  phone.network.onChange((connected) => connected && logErrors('[Sync] flush failed:', flush()));

/** Everything that runs without a screen. Load a job's code with `import()`, so that the first screen does not pay for it. */
export const JOBS: Job[] = [
  { name: 'day change', when: 'start', run: watchDayChange },
  { name: 'fall detection', when: 'start', run: resumeSafetyIfNeeded },
  { name: 'fall detection in the tab in front', when: 'start', run: resumeSafetyInFront },
  { name: 'storage problems', when: 'start', run: reportStorageProblems },
  { name: 'refused session', when: 'start', run: watchRefusedSession },
  { name: 'web sign-in', when: 'start', run: resumeSignIn },
  { name: 'invitation link', when: 'start', run: openInvitation },
  { name: 'flush on reconnect', when: 'start', run: flushOnReconnect },
  { name: 'flush', when: 'start', afterMs: 4000, run: flush },
  // At once: another tab may change the user while this one is still opening.
  { name: 'other tabs', when: 'start', run: followOtherTabs },
  { name: 'updates', when: 'start', run: offerUpdates },
  { name: 'needed updates', when: 'start', run: offerNeededUpdates },
  { name: 'incomplete installation', when: 'start', run: warnWhileInstalling },
  {
    name: 'preload home',
    when: 'start',
    afterMs: FIRST_SCREEN_MS,
    run: () => routeTable.AnaSayfaCanliEntegre.component.preload(),
  },
  {
    name: 'notifications',
    when: 'start',
    afterMs: FIRST_SCREEN_MS,
    run: async () => (await import('../../device/push/receiveNotices.ts')).receiveNotices(),
  },

  { name: 'fall detection', when: 'entered', run: resumeSafetyIfNeeded },
  // From home, most people go on to water.
  {
    name: 'preload water',
    when: 'entered',
    afterMs: FIRST_SCREEN_MS,
    run: () => routeTable.SuTakipAnimasyon.component.preload(),
  },
  { name: 'payment return', when: 'entered', run: resumePayment },
  // It begins with the permission prompt, which nobody wants to answer before knowing the app.
  {
    name: 'push',
    when: 'entered',
    afterMs: FIRST_SCREEN_MS,
    run: async () => (await import('../../device/push/startPush.ts')).startPush(),
  },
  {
    name: 'interrupted night',
    when: 'entered',
    afterMs: 2500,
    run: async () => (await import('../../sleep/recording/nightRecording.ts')).recoverInterruptedSleepSession(),
  },
  {
    name: 'interrupted walk',
    when: 'entered',
    afterMs: FIRST_SCREEN_MS,
    run: async () => (await import('../../activity/walkJobs.ts')).restoreWalkIfStored(),
  },
  {
    name: 'step counter',
    when: 'entered',
    afterMs: FIRST_SCREEN_MS,
    run: async () => (await import('../../device/health/dayStepCounter.ts')).startDayStepCounter(),
  },
  {
    name: 'alarm times',
    when: 'entered',
    afterMs: FIRST_SCREEN_MS,
    run: async () => (await import('../../device/push/alarmTimes.ts')).handOverAlarmTimes(),
  },
  {
    name: 'medicine alarms',
    when: 'entered',
    afterMs: FIRST_SCREEN_MS,
    run: async () => (await import('../../meddocs/reminders/medicineService.ts')).keepMedicineAlarms(),
  },
  {
    name: 'voice coach',
    when: 'entered',
    afterMs: 2500,
    run: async () => (await import('../../device/voice/startVoice.ts')).startVoice(),
  },
  {
    name: 'daily reminders',
    when: 'entered',
    afterMs: 7000,
    run: async () =>
      (await import('../../device/reminders/refreshDailyWellnessReminders.ts')).refreshDailyWellnessReminders(),
  },

  {
    name: 'medicine alarms',
    when: 'signIn',
    run: async () => (await import('../../meddocs/reminders/medicineService.ts')).ilacHatirlaticilariniEsitle(),
  },
  {
    name: 'wake device',
    when: 'signIn',
    run: async (userId) => (await import('../../device/userChange.ts')).wakeDevice(userId),
  },

  {
    name: 'end night',
    when: 'signOut',
    async run() {
      const { recoverInterruptedSleepSession, stopNight } = await import('../../sleep/recording/nightRecording.ts');
      await stopNight();
      await recoverInterruptedSleepSession(); // the next user would find no trace of it
    },
  },
  {
    name: 'pause walk',
    when: 'signOut',
    run: async () => (await import('../../activity/walkJobs.ts')).putWalkAsideIfOpen(),
  },
  {
    name: 'silence device',
    when: 'signOut',
    run: async () => (await import('../../device/userChange.ts')).silenceDevice(),
  },
];
