import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useSyncExternalStore } from 'react';
import { getLocalSleepSessions, refreshSleep } from '../../core/records/sleep/sleep.ts';
import { SLEEP_SESSIONS } from '../../core/records/sleep/sleepSessions.ts';
import { logErrors } from '../../shared/async.ts';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import {
  getNightState,
  IDLE,
  isRecordingNight,
  onNightChange,
  recoverInterruptedSleepSession,
  startNight,
  stopNight,
} from './nightRecording.ts';

/** For a night that begins or ends in another tab. */
const LOOK_AGAIN_MS = 2000;

export function useNightRecording() {
  const screen = useScreenData({
    read: ({ id }) => getLocalSleepSessions(id),
    refresh: ({ id }) => refreshSleep(id),
    watch: [SLEEP_SESSIONS],
  });
  const state = useSyncExternalStore(onNightChange, getNightState);
  const { isBusy, run } = useBusy();
  const { reread } = screen;
  const isElsewhere = state.status === 'elsewhere';
  const isRunning = state.running !== undefined;
  useFocusEffect(
    useCallback(() => {
      const recover = () => logErrors('[Sleep] recovery failed:', recoverInterruptedSleepSession());
      void recover();
      if (isRunning) return;
      const follow = async () => {
        if ((await isRecordingNight()) !== isElsewhere) await recover().then(reread);
      };
      const following = setInterval(follow, LOOK_AGAIN_MS);
      return () => clearInterval(following);
    }, [isElsewhere, isRunning, reread]),
  );

  // A running microphone can be stopped by anyone; an ended night is shown only to its owner.
  const own = state.running || isElsewhere || state.userId === screen.user?.id ? state : IDLE;
  const stored = screen.data?.at(-1);
  return {
    screen,
    ...own,
    latest: own.ended && own.ended.startedAt >= (stored?.startedAt ?? 0) ? own.ended : stored,
    isBusy,
    handleStart: () => run(startNight),
    handleStop: () => run(stopNight),
    handleRetry: () => run(recoverInterruptedSleepSession),
  };
}
