import { useEffect } from 'react';
import { watchDayChange } from '../../core/day/dayChange.ts';
import { syncPendingIfConfigured } from '../../core/store/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { watchRefusedSession } from '../account/refusedSession.ts';
import { resumeSignIn } from '../account/signInLink.ts';
import { LanguageSwitchOverlay } from '../i18n/LanguageSwitchOverlay.tsx';
import { isEntered, RootNavigator } from './RootNavigator.tsx';
import { tellStorageProblems } from './storageProblems.ts';

const SYNC_AFTER_MS = 4000;
const REMINDERS_AFTER_MS = 7000;

const sendWaiting = () => syncPendingIfConfigured().catch(() => {});
async function refreshReminders(): Promise<void> {
  if (!isEntered()) return; // whoever enters later has them planned then
  const { refreshDailyWellnessReminders } = await import('../../device/reminders/refreshDailyWellnessReminders.ts');
  await refreshDailyWellnessReminders();
}

/** The root of everything that is drawn, and the few jobs that run as long as the app does. */
export function App() {
  useEffect(() => {
    const soon = [
      setTimeout(sendWaiting, SYNC_AFTER_MS),
      setTimeout(() => refreshReminders().catch(() => {}), REMINDERS_AFTER_MS),
    ];
    void resumeSignIn();
    const running = [
      phone.network.onChange((connected) => connected && sendWaiting()),
      watchDayChange(),
      tellStorageProblems(),
      watchRefusedSession(),
    ];
    return () => {
      for (const timer of soon) clearTimeout(timer);
      for (const job of running) job.remove();
    };
  }, []);

  return (
    <>
      <RootNavigator />
      <LanguageSwitchOverlay />
    </>
  );
}
