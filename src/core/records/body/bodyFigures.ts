import { type BodyFigures, isLosingAnAim } from '../../../shared/bodyMassIndex.ts';
import { parseDecimal } from '../../../shared/numbers.ts';
import { getCurrentUser } from '../../session/session.ts';
import type { UserInfo } from '../../session/userInfo.ts';
import { getCachedBodyMetrics } from './bodyMetrics.ts';

/**
 * From the phone alone. What was never measured is taken from the user record, if that is passed; the demo user's holds
 * only a sample.
 */
export async function readBodyFigures({ id, ...user }: Partial<UserInfo> & { id: string }): Promise<BodyFigures> {
  const { kilo, boy } = user.demo ? {} : user;
  const { heightCm, currentWeight, startWeight, targetWeight } = await getCachedBodyMetrics(id);
  return {
    height: parseDecimal(heightCm) || Number(boy ?? 0),
    current: parseDecimal(currentWeight) || Number(kilo ?? 0),
    start: parseDecimal(startWeight) ?? 0,
    target: parseDecimal(targetWeight) ?? 0,
  };
}

/** Of the current user. */
export const isLosingAnAimNow = async (): Promise<boolean> =>
  isLosingAnAim(await readBodyFigures(await getCurrentUser()));
