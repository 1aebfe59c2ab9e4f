import { ACTIVE_ESCALATION_KEY, DETECTION_ON_KEY, WAITING_HELP_KEY } from '../core/records/safety/keys.ts';
import { getCurrentUser } from '../core/session/session.ts';
import { onUserChange } from '../core/session/signOuts.ts';
import { phone, type Subscription, untilFetched } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';
import { isAccountId } from '../shared/demoUser.ts';

/** Part of the first bundle: it loads the safety services only when detection was on or an alert is stored. */
async function resumeIfNeeded(): Promise<void> {
  const stored = await phone.store.getMany([DETECTION_ON_KEY, ACTIVE_ESCALATION_KEY, WAITING_HELP_KEY]);
  if (stored.some((text) => text && text !== 'null')) await (await import('./safety.ts')).resumeSafety();
}

/** At the app's start, and when a user has signed in again. */
export function keepSafetyOn(): Subscription {
  const resume = async (isWanted = (_userId: string) => true) => {
    const { id } = await getCurrentUser(); // it also gives the stored values to their owner
    if (isWanted(id)) await logErrors('[DusmeTrace] not resumed:', untilFetched(resumeIfNeeded));
  };
  void resume();
  return onUserChange(() => void resume(isAccountId));
}
