import { useEffect } from 'react';
import { watchDayChange } from '../../core/day/dayChange.ts';
import { syncPendingIfConfigured } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { watchRefusedSession } from '../account/refusedSession.ts';
import { resumeSignIn } from '../account/signInLink.ts';
import { LanguageSwitchOverlay } from '../settings/LanguageSwitchOverlay.tsx';
import { RootNavigator } from './RootNavigator.tsx';
import { type RouteName, routeTable } from './routeTable.ts';
import { tellStorageProblems } from './storageProblems.ts';
import { useHasEntered } from './useHasEntered.ts';

const NEXT_SCREEN_AFTER_MS = 1500;
const SYNC_AFTER_MS = 4000;
const REMINDERS_AFTER_MS = 7000;

/** From home, most people go on to water. */
const fetchNextScreen = () => routeTable.SuTakipAnimasyon.component.preload().catch(() => {});
const sendWaiting = () => syncPendingIfConfigured().catch(() => {});
const refreshReminders = () =>
  import('../../device/reminders/refreshDailyWellnessReminders.ts')
    .then((reminders) => reminders.refreshDailyWellnessReminders())
    .catch(() => {});

/** The root of everything that is drawn, and the few jobs that run as long as the app does. */
export function App({ firstScreen }: { firstScreen: RouteName }) {
  const hasEntered = useHasEntered(firstScreen);

  useEffect(() => {
    const soon = setTimeout(sendWaiting, SYNC_AFTER_MS);
    void resumeSignIn();
    const running = [
      phone.network.onChange((connected) => connected && sendWaiting()),
      watchDayChange(),
      tellStorageProblems(),
      watchRefusedSession(),
    ];
    return () => {
      clearTimeout(soon);
      for (const job of running) job.remove();
    };
  }, []);

  useEffect(() => {
    if (!hasEntered) return;
    const later = [setTimeout(fetchNextScreen, NEXT_SCREEN_AFTER_MS), setTimeout(refreshReminders, REMINDERS_AFTER_MS)];
    return () => later.forEach(clearTimeout);
  }, [hasEntered]);

  return (
    <>
      <RootNavigator firstScreen={firstScreen} hasEntered={hasEntered} />
      <LanguageSwitchOverlay />
    </>
  );
}
