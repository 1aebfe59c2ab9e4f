import { useFocusEffect } from '@react-navigation/core';
import { useCallback } from 'react';
import { onDayChange } from '../core/day/dayChange.ts';
import { phone } from '../phone/index.ts';

/**
 * Loads what a screen shows: when it opens or is uncovered, when the user returns to the app, and when a new day
 * begins. `load` asks `isShown` before it draws what took time. Give a function that changes only with what it reads.
 */
export function useOnShown(load: (isShown: () => boolean) => Promise<void>): void {
  useFocusEffect(
    useCallback(() => {
      let isShown = true;
      const loadSoftly = () =>
        void load(() => isShown).catch((error) => console.warn('[Screen] not up to date:', error));
      loadSoftly();
      const listening = [
        onDayChange(loadSoftly),
        phone.appState.onChange((state) => state === 'active' && loadSoftly()),
      ];
      return () => {
        isShown = false;
        for (const one of listening) one.remove();
      };
    }, [load]),
  );
}
