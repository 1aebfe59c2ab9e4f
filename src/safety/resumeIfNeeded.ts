import { ACTIVE_ESCALATION_KEY, DETECTION_ON_KEY, WAITING_HELP_KEY } from '../core/records/safety/keys.ts';
import { getCurrentUser } from '../core/session/session.ts';
import { phone } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';

async function resume(isStart: boolean): Promise<void> {
  await getCurrentUser(); // gives the stored values to their owner
  const stored = await phone.store.getMany([DETECTION_ON_KEY, ACTIVE_ESCALATION_KEY, WAITING_HELP_KEY]);
  if (stored.some((text) => text && text !== 'null')) await (await import('./safety.ts')).resumeSafety(isStart);
}

/**
 * At the app's start, and when somebody enters it, which is often the same moment. Part of the first bundle: it loads the
 * safety services only when detection was on or an alert is stored.
 */
export const resumeSafetyIfNeeded = () => resume(true);

/** Another tab may have switched detection on since, or have an alert. A hidden tab notices no fall. */
export const resumeSafetyInFront = () =>
  phone.appState.onChange((state) => state === 'active' && logErrors('[DusmeTrace] not resumed:', resume(false)));
