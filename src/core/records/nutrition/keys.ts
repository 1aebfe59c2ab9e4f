import { declareKey, declareUserKey } from '../../store/declarations.ts';
import { ownRows } from '../../store/owners.ts';

// The burn queue. Its rows name their owner.
export const PENDING_BURNS_KEY = declareKey({ key: '@ve_pending_burn_entries', atAccountChange: ownRows });
export const EATEN_FOODS_KEY = declareKey({ key: '@ve_today_eaten_foods', atAccountChange: ownRows });
export const LAST_BURN_KEY = declareKey({ key: '@ve_last_pending_burn_entry', atAccountChange: 'removeForeign' });

/** The donation whose payment page is open, until its outcome has been shown. */
export const openDonationKey = declareUserKey('VE_OPEN_DONATION:');
