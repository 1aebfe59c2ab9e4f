import type { Db } from '../db/database.ts';
import type { PushTokenRow } from '../db/schema.ts';
import type { Translate } from '../i18n/texts.ts';
import type { Services } from '../services.ts';
import { sendPushTo } from './sendPush.ts';

/** A phone may be off for days, and this is the last that it hears. */
const TTL = 28 * 24 * 60 * 60;

/** The phones of a user, but not that of the session named by its hash, which still have medicines to ring for. */
export const phonesWithMedicines = (db: Db, owner: string, exceptSession: string) =>
  db
    .selectFrom('pushTokens')
    .selectAll()
    .where('owner', '=', owner)
    .where('session', '!=', exceptSession)
    .where('hasMedicines', '=', 1)
    .where('goneAt', 'is', null)
    .where(({ exists, selectFrom }) =>
      exists(
        selectFrom('alarmTimes')
          .select('at')
          .whereRef('alarmTimes.endpoint', '=', 'pushTokens.endpoint')
          .where('at', '>', Date.now()),
      ),
    );

/**
 * Tells phones whose sessions have ended that their medicines ring only while the app is open. Call it after the commit.
 * Returns the key of what the phone that asked should say about them.
 */
export function tellSignedOut(services: Services, phones: PushTokenRow[]) {
  if (phones.length === 0) return undefined;
  const push = (t: Translate) => ({ title: t('app.session.endedTitle'), body: t('app.session.medicinesSilent') });
  services.inBackground(() => sendPushTo(services, phones, push, { TTL, urgency: 'high' }));
  return 'app.server.otherPhoneSilent' as const;
}
