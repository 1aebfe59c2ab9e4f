import { BODY_RECORDS, isLosingAnAimNow } from '../../core/records/body/bodyFigures.ts';
import { useScreenData } from './useScreenData.ts';

/** False where nothing may speak for losing weight or burning calories. True until the phone has been asked. */
export const useLosingAim = () => useScreenData({ read: isLosingAnAimNow, watch: BODY_RECORDS }).data ?? true;
