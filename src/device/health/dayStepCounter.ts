import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import type { DayKey } from '../../shared/days.ts';
import { getUnifiedDailySteps, hasNativeStepSource, saveDailySteps } from './dailySteps.ts';
import { hasSensorStepSource, startSensorStepTracking } from './stepDetector.ts';
import type { DayCount } from './useLiveSteps.ts';

const CATCH_UP_EVERY_MS = 15_000;

const mayCount = async () =>
  hasSensorStepSource() && !hasNativeStepSource() && (await phone.permissions.check('ACTIVITY_RECOGNITION'));

/** Counts on from the day's steps until the returned function is called. It starts anew at midnight. */
function countSteps(): () => void {
  let count: DayCount | undefined;
  let stopSensor: (() => void) | undefined;
  let isStopped = false;
  const setCount = (dayKey: DayKey, steps: number) => {
    count = { dayKey, steps, at: Date.now() };
    return count;
  };
  const stepsOn = (dayKey: DayKey) => (count?.dayKey === dayKey ? count.steps : 0);

  const onStepCount = () => {
    const dayKey = getBusinessDayKey();
    const next = setCount(dayKey, stepsOn(dayKey) + 1);
    phone.events.emit('ve_day_steps', next);
    void logErrors('[Steps] not saved:', saveDailySteps(next.steps));
  };

  /** Goes on from the day's figure where a walk or another phone has raised it, and begins once motion is allowed. */
  const catchUp = async () => {
    if (!(await mayCount())) return;
    const dayKey = getBusinessDayKey();
    const known = await getUnifiedDailySteps();
    if (isStopped) return;
    if (dayKey === getBusinessDayKey()) setCount(dayKey, Math.max(known, stepsOn(dayKey)));
    stopSensor ??= startSensorStepTracking({ onStepCount });
  };
  const follow = () => void logErrors('[Steps] not counted:', catchUp());
  follow();
  const timer = setInterval(follow, CATCH_UP_EVERY_MS);
  return () => {
    isStopped = true;
    clearInterval(timer);
    stopSensor?.();
  };
}

/** Of several tabs in sight one counts, and another takes over when it leaves. */
const countInTurn = (signal: AbortSignal) =>
  phone.store.inTurn('day-step-counter', async () => {
    if (signal.aborted) return;
    const stop = countSteps();
    await new Promise((resolve) => signal.addEventListener('abort', resolve));
    stop();
  });

/**
 * The phone's step counter, as far as a page can be one: it counts while the app is in front, whichever screen is open.
 * It stores totals, not increments, so a walk or another phone that counts the same steps adds none. Returns the
 * function that ends it.
 */
export function startDayStepCounter(): () => void {
  let turn = new AbortController();
  const count = () => {
    turn = new AbortController();
    void logErrors('[Steps] not counted:', countInTurn(turn.signal));
  };
  if (phone.appState.current() === 'active') count();
  const listener = phone.appState.onChange((state) => {
    turn.abort();
    if (state === 'active') count();
  });
  return () => {
    listener.remove();
    turn.abort();
  };
}
