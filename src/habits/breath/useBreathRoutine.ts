import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { phone } from '../../phone/index.ts';
import { BREATH_PRESETS, type BreathPreset, positionAt, routineSeconds } from './breathRules.ts';

interface Routine {
  preset: BreathPreset;
  /** Whole seconds. */
  elapsed: number;
  /** Of the last start, by `performance.now()`. Unset at rest. */
  startedAt?: number;
  isRunning?: boolean;
}

/** Runs a routine and calls `onComplete` once at its end. Leaving the screen or the app pauses it. */
export function useBreathRoutine(onComplete: (preset: BreathPreset) => void) {
  const [routine, setRoutine] = useState<Routine>({ preset: BREATH_PRESETS[0], elapsed: 0 });
  const { preset, elapsed, startedAt, isRunning = false } = routine;
  const complete = useEffectEvent(onComplete);
  const stopRoutine = useCallback(() => setRoutine((before) => ({ ...before, isRunning: false })), []);

  useEffect(() => {
    if (!isRunning || startedAt === undefined) return;
    const total = routineSeconds(preset);
    // Each second is counted from the start, so that late timers do not add up.
    const tick = () => {
      const ms = performance.now() - startedAt;
      const seconds = Math.min(total, Math.floor(ms / 1000));
      const isOver = seconds === total;
      setRoutine((before) =>
        before.startedAt === startedAt && before.isRunning
          ? { ...before, elapsed: seconds, isRunning: !isOver }
          : before,
      );
      if (isOver) complete(preset);
      else timer = setTimeout(tick, Math.ceil(1000 - (ms % 1000)));
    };
    let timer = setTimeout(tick);
    const releaseScreen = phone.wakeLock.hold();
    const leaving = phone.appState.onChange((state) => state === 'background' && stopRoutine());
    return () => {
      clearTimeout(timer);
      releaseScreen();
      leaving.remove();
    };
  }, [isRunning, startedAt, preset, stopRoutine]);

  useFocusEffect(useCallback(() => stopRoutine, [stopRoutine]));

  return {
    preset,
    startedAt,
    isRunning,
    ...positionAt(preset, elapsed),
    /** Always from the first cycle: a routine counts only when it is done in one go. */
    startRoutine: () => setRoutine({ preset, elapsed: 0, startedAt: performance.now(), isRunning: true }),
    stopRoutine,
    resetRoutine: () => setRoutine({ preset, elapsed: 0 }),
    choosePreset(key: string) {
      const chosen = BREATH_PRESETS.find((one) => one.key === key);
      if (chosen && chosen !== preset) setRoutine({ preset: chosen, elapsed: 0 });
    },
  };
}
