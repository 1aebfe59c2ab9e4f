import { ACTIVE_ESCALATION_KEY, DETECTION_ON_KEY, WAITING_HELP_KEY } from '../core/records/safety/keys.ts';
import { phone } from '../phone/index.ts';

/** Part of the first bundle: it loads the safety services only when detection was on or an alert is stored. */
export async function resumeSafetyIfNeeded(): Promise<void> {
  const stored = await phone.store.getMany([DETECTION_ON_KEY, ACTIVE_ESCALATION_KEY, WAITING_HELP_KEY]);
  if (stored.some((text) => text && text !== 'null')) await (await import('./safety.ts')).resumeSafety();
}
