import { BODY_RECORDS, isLosingAnAimNow } from '../../core/records/body/bodyFigures.ts';
import { useScreenData } from './useScreenData.ts';

/** The last screen's answer. A new screen begins with it, so that no text appears and goes again. */
let latest = true;

async function read() {
  latest = await isLosingAnAimNow();
  return latest;
}

/** False where nothing may speak for losing weight or burning calories. True until the phone has been asked. */
export const useLosingAim = () => useScreenData({ read, watch: BODY_RECORDS }).data ?? latest;
