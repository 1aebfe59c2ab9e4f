/*
 * Asks for leave to count steps and feeds the walk's step count from one of two sources: a day
 * total read on a timer, or a sensor that goes on from a starting count. Both report through
 * `raiseSteps`. `requestStepPermission` has to run before `startStepSource`, which reads the
 * stored answer and starts nothing without it.
 */
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { getWalkSessionState, setWalkSessionHandles, updateWalkSessionState } from '../../core/walk/walkSession.ts';
import { getDailySteps, hasNativeStepSource } from '../../device/health/dailySteps.ts';
import { startSensorStepTracking } from '../../device/health/stepDetector.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';

const DEVICE_READ_MS = 10_000;

export async function requestStepPermission(): Promise<boolean> {
  const answer = await logErrors('[Walk] step permission:', phone.permissions.request('ACTIVITY_RECOGNITION'));
  // A native source is enough, even if the permission was refused or the request failed.
  const stepPermission = answer === 'granted' || hasNativeStepSource();
  updateWalkSessionState({ stepPermission });
  return stepPermission;
}

/**
 * The count can only rise, so a late or lower reading never takes steps away from the walk.
 */
const raiseSteps = (adimSayisi: number) => {
  if (adimSayisi > getWalkSessionState().adimSayisi) updateWalkSessionState({ adimSayisi });
};

/** The health store counts the whole day: the walk gets what is added from now on. */
function followDeviceSteps(): void {
  let base = { dayKey: '', steps: 0 };
  let isStopped = false;
  const readDeviceSteps = async () => {
    const dayKey = getBusinessDayKey();
    const daily = await getDailySteps();
    // Clearing the interval does not end a read under way, so the flag drops its result. A total
    // read across a change of day is dropped too, as it may not fit the base.
    if (isStopped || dayKey !== getBusinessDayKey()) return;
    // With 40 steps in the walk and a day total of 5000, the base is 4960; a later total of 5100
    // gives 140. A new day gets a new base.
    if (base.dayKey !== dayKey) base = { dayKey, steps: daily - getWalkSessionState().adimSayisi };
    raiseSteps(daily - base.steps);
  };
  const read = () => logErrors('[Walk] steps not read:', readDeviceSteps());
  const sensorStop = () => {
    isStopped = true;
  };
  setWalkSessionHandles({ stepInterval: setInterval(read, DEVICE_READ_MS), sensorStop });
  // The first read sets the base now, not only after the first interval.
  void read();
}

/** Counts on from the walk's steps until `clearWalkSessionRuntime`. Without a source, steps follow the distance. */
export function startStepSource(): void {
  const { stepPermission, adimSayisi } = getWalkSessionState();
  if (!stepPermission) return;
  if (hasNativeStepSource()) followDeviceSteps();
  else
    setWalkSessionHandles({
      sensorStop: startSensorStepTracking({ initialSteps: adimSayisi, onStepCount: raiseSteps }),
    });
}
