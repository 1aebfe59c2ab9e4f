import { useIsOffline } from '../../ui/hooks/useIsOffline.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { whyNoAnalysis } from './foodVision.ts';

/** The key of why a photo would not be analysed now, to be said before one is taken. */
export function usePhotoLimit(): string | undefined {
  const isOffline = useIsOffline();
  const { data: reason } = useScreenData({ read: whyNoAnalysis });
  return reason ?? (isOffline ? 'app.nutrition.ai.unreachable' : undefined);
}
