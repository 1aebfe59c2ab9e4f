import { useState } from 'react';
import { askHeartTracking } from '../activity/walk/askHeartTracking.ts';
import { textsReady } from '../core/i18n/i18n.ts';
import { useAppNavigation } from '../core/navigation/routes.ts';
import { getWalkSessionState } from '../core/walk/walkSession.ts';
import type { PendingBurnEntry } from '../nutrition/burnRules.ts';

/** The way from the walk card to the walk: which food to burn, and whether to follow the heart. */
export function useWalkStart(userId: string) {
  const navigation = useAppNavigation();
  const [foods, setFoods] = useState<PendingBurnEntry[] | null>(null);

  const open = async () => {
    // A walk under way has its food and its answer already.
    if (getWalkSessionState().startedAt) return navigation.navigate('YurumeyeBasla');
    // The picker's texts are not among those that home starts with.
    const [{ readPendingBurns }] = await Promise.all([import('../nutrition/burnQueue.ts'), textsReady()]);
    const pending = await readPendingBurns(userId).catch((error) => {
      console.warn('Ana sayfa pending burn listesi yuklenemedi:', error);
      return [];
    });
    if (pending) setFoods(pending);
    else openHeartTrackingPrompt({});
  };

  /** Asks for the heart rate; Back starts no walk. */
  const openHeartTrackingPrompt = (params: object) => {
    setFoods(null);
    askHeartTracking((preselectedHeartTrackingEnabled) =>
      navigation.navigate('YurumeyeBasla', {
        ...params,
        preselectedHeartTrackingEnabled,
        heartTrackingPreferenceResolved: true,
      }),
    );
  };

  return {
    /** The list to choose from while it is open. */
    foods,
    open,
    close: () => setFoods(null),
    goToBurnWalk: openHeartTrackingPrompt,
    goToNormalWalk: () => openHeartTrackingPrompt({}),
  };
}
