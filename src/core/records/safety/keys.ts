import { declareKey, declareUserKey } from '../../store/declarations.ts';
import { ownRows } from '../../store/owners.ts';

const unowned = (key: string) => declareKey({ key, atAccountChange: 'setAside' });
/** The value names its owner in `userId`. What happened in the demo may have happened to somebody else. */
const owned = (key: string) => declareKey({ key, atAccountChange: 'removeForeign', adoptsDemo: false });
/** The same for what its owner finds again. An alert that was set aside would call for help days later. */
const returning = (key: string) =>
  declareKey({
    key,
    atAccountChange: ownRows,
    isSingle: true,
    adoptsDemo: false,
    waitsFor: ({ userId }: { userId: string }) => userId,
  });

owned('emergencyQueue'); // of former versions

// Detection that was on at a sign-out is on again when the same user returns.
export const DETECTION_ON_KEY = unowned('@dusme_aktif');
export const DETECTION_MODE_KEY = unowned('@dusme_aktif_kaynak');
export const sensitivityKey = declareUserKey('@dusme_hassasiyet_');
export const LAST_FALL_KEY = returning('@dusme_son_kayit');
export const HANDLED_FALL_KEY = unowned('@dusme_last_handled_fall');

export const SUPPRESSED_UNTIL_KEY = unowned('@dusme_bastir_until');
export const REARM_STATE_KEY = unowned('@dusme_user_cancel_rearm_state');
export const EXIT_NOTE_KEY = unowned('@dusme_last_verification_exit');
export const FINALIZED_LOCK_KEY = unowned('@dusme_finalized_verification_lock');

export const ACTIVE_ESCALATION_KEY = owned('@ve_emergency_active_escalation');
export const CANCELLED_EXECUTION_KEY = unowned('@ve_emergency_cancelled_execution');
export const WAITING_HELP_KEY = owned('@ve_emergency_waiting_help');
export const LAST_CALL_KEY = returning('@ve_emergency_last_call');
export const LAST_EVENT_KEY = returning('@ve_emergency_last_event');
export const LAST_LOCATION_KEY = owned('@ve_emergency_last_location');
export const VISIBLE_CONTACTS_KEY = owned('@ve_profile_visible_emergency_contacts_v1');
