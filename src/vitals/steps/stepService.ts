import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import {
  baslatSaglikVeriSenkronizasyonu,
  getUnifiedDailySteps,
  hasNativeStepSource,
} from '../../device/health/dailySteps.ts';
import { hasSensorStepSource } from '../../device/health/stepDetector.ts';
import { requestPermissions } from '../permissions.ts';

export const PEDOMETER_DAILY_GOAL = 6000;

/** The health store, the app's own detector, or only what its walks have recorded. */
export const getStepSource = () => (hasNativeStepSource() ? 'native' : hasSensorStepSource() ? 'sensor' : 'walks');

export const requestStepPermissions = () => requestPermissions(['ACTIVITY_RECOGNITION'], 'Adim izinleri alinamadi:');

/** False when the permission is refused. */
export async function connectStepSource(): Promise<boolean> {
  if (!(await requestStepPermissions())) return false;
  await baslatSaglikVeriSenkronizasyonu();
  return true;
}

export async function readSteps(userId: string) {
  return { dayKey: getBusinessDayKey(), steps: await getUnifiedDailySteps(userId), at: Date.now() };
}
