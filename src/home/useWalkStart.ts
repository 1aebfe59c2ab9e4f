import { useState } from 'react';
import { textsReady } from '../core/i18n/i18n.ts';
import { useAppNavigation } from '../core/navigation/routes.ts';
import type { PendingBurnEntry } from '../nutrition/burnRules.ts';
import { phone } from '../phone/index.ts';
import { burnWalkParams } from './homeRules.ts';

/** The way from the walk card to the walk: which food to burn, and whether to follow the heart. */
export function useWalkStart(userId: string) {
  const navigation = useAppNavigation();
  const [foods, setFoods] = useState<PendingBurnEntry[] | null>(null);

  const open = async () => {
    // The picker's texts are not among those that home starts with.
    const [{ readPendingBurns }] = await Promise.all([import('./pendingBurns.ts'), textsReady()]);
    const pending = await readPendingBurns(userId).catch((error) => {
      console.warn('Ana sayfa pending burn listesi yuklenemedi:', error);
      return [];
    });
    setFoods(pending);
  };

  /** Asks for the heart rate; Back starts no walk. */
  const openHeartTrackingPrompt = (params: object) => {
    setFoods(null);
    const start = (preselectedHeartTrackingEnabled: boolean) => () =>
      navigation.navigate('YurumeyeBasla', {
        ...params,
        preselectedHeartTrackingEnabled,
        heartTrackingPreferenceResolved: true,
      });
    void phone.dialogs.alert(
      'Nabiz takibi yapilsin mi?',
      'Yuruyus boyunca saatin olctugu nabzi kaydedip yuruyus bitince grafik, en dusuk ve en yuksek degerleri gosterebiliriz.',
      [
        { text: 'Simdilik hayir', onPress: start(false) },
        { text: 'Evet, ac', onPress: start(true) },
      ],
    );
  };

  return {
    /** The list to choose from while it is open. */
    foods,
    open,
    close: () => setFoods(null),
    goToBurnWalk: (food: PendingBurnEntry) => openHeartTrackingPrompt(burnWalkParams(food)),
    goToNormalWalk: () => openHeartTrackingPrompt({}),
  };
}
