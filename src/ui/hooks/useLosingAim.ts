import { isLosingAnAimNow } from '../../core/records/body/bodyFigures.ts';
import { BODY_METRICS } from '../../core/records/body/bodyMetrics.ts';
import { useScreenData } from './useScreenData.ts';

/** False where nothing may speak for losing weight or burning calories. True until the phone has been asked. */
export const useLosingAim = () => useScreenData({ read: isLosingAnAimNow, watch: [BODY_METRICS] }).data ?? true;
