import { isLosingAnAim, lowestWeight } from '../../src/shared/bodyMassIndex.ts';
import type { Db } from '../db/database.ts';
import { bodyMetricsOf, lastWeighings } from './bodyMetrics.ts';
import { surveys } from './calorieGoal.ts';
import { findRecord } from './ownedRecords.ts';

/** Whether a member may be advised to lose weight or to eat less, by what their phones have sent. */
export async function isLosingAnAimOf(db: Db, owner: string): Promise<boolean> {
  const { heightCm, currentWeight, startWeight, targetWeight } = await bodyMetricsOf(db, owner);
  const weighings = await lastWeighings(db, owner);
  return isLosingAnAim({
    height: heightCm ?? 0,
    current: currentWeight ?? 0,
    start: startWeight ?? 0,
    target: targetWeight ?? 0,
    lowest: lowestWeight(weighings),
    weighedAt: weighings[0]?.recordedAt,
    survey: await findRecord(db, surveys, owner, 'latest'),
  });
}
