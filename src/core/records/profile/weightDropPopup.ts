import { phone } from '../../../phone/index.ts';
import { declareKey } from '../../store/declarations.ts';

/** The time of the current user's last weighing that was congratulated, as plain text. */
const WEIGHT_DROP_POPUP_KEY = declareKey({ key: 'weight_drop_popup:last_recorded_at', atAccountChange: 'setAside' });

/** Returns true once for each weighing, over all tabs. */
export const claimWeightDropPopup = (recordedAt: string): Promise<boolean> =>
  phone.store.inTurn(WEIGHT_DROP_POPUP_KEY, async () => {
    if ((await phone.store.get(WEIGHT_DROP_POPUP_KEY)) === recordedAt) return false;
    await phone.store.set(WEIGHT_DROP_POPUP_KEY, recordedAt);
    return true;
  });
