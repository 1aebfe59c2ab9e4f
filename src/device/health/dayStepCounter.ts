import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { logErrors } from '../../shared/async.ts';
import { getUnifiedDailySteps, saveDailySteps } from './dailySteps.ts';
import { startSensorStepTracking } from './stepDetector.ts';

export interface DayCount {
  dayKey: string;
  steps: number;
}

const CATCH_UP_EVERY_MS = 15_000;

/**
 * Adds the sensor's steps to the day's and stores the total, until the returned function is called. It starts anew at
 * midnight. It stores totals, not increments, so a second counter beside it counts no step twice.
 */
export function startDayStepCounter(userId: string, onCount?: (count: DayCount) => void): () => void {
  let count: DayCount = { dayKey: '', steps: 0 };
  let stopSensor: (() => void) | undefined;
  let isStopped = false;
  const stepsOn = (dayKey: string) => (count.dayKey === dayKey ? count.steps : 0);

  const onStepCount = () => {
    const dayKey = getBusinessDayKey();
    count = { dayKey, steps: stepsOn(dayKey) + 1 };
    onCount?.(count);
    void logErrors('[Steps] not saved:', saveDailySteps(count.steps));
  };

  /** Goes on from the day's figure where a walk or another phone has raised it. */
  const catchUp = async () => {
    const dayKey = getBusinessDayKey();
    const known = await getUnifiedDailySteps(userId);
    if (isStopped) return;
    if (dayKey === getBusinessDayKey()) count = { dayKey, steps: Math.max(known, stepsOn(dayKey)) };
    stopSensor ??= startSensorStepTracking({ onStepCount });
  };
  void catchUp();
  const timer = setInterval(catchUp, CATCH_UP_EVERY_MS);
  return () => {
    isStopped = true;
    clearInterval(timer);
    stopSensor?.();
  };
}
