import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getWalkSessionState } from '../core/clients/walkSession.ts';
import { textsReady } from '../core/i18n/i18n.ts';
import { useAppNavigation } from '../core/navigation/routes.ts';
import type { PendingBurnEntry } from '../nutrition/burnRules.ts';
import { burnWalkParams } from '../nutrition/burnWalk.ts';
import { phone } from '../phone/index.ts';

/** The way from the walk card to the walk: which food to burn, and whether to follow the heart. */
export function useWalkStart(userId: string) {
  const { t } = useTranslation();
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
    void phone.dialogs.alert(t('app.home.heartTitle'), t('app.home.heartBody'), [
      { text: t('app.home.heartNo'), onPress: start(false) },
      { text: t('app.home.heartYes'), onPress: start(true) },
    ]);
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
