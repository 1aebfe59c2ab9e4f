import { useFocusEffect } from '@react-navigation/core';
import { useCallback } from 'react';
import { onDayChange } from '../../core/day/dayChange.ts';
import { phone } from '../../phone/index.ts';

/**
 * Loads what a screen shows: when it opens or is uncovered, when the user returns to the app, and when a new day
 * begins. `load` asks `isShown` before it draws what took time: a later load may have begun, which knows more. Give a
 * function that changes only with what it reads.
 */
export function useOnShown(
  load: (isShown: () => boolean) => Promise<void>,
  warning = '[Screen] not up to date:',
): void {
  useFocusEffect(
    useCallback(() => {
      let latest = 0;
      const loadSoftly = () => {
        latest += 1;
        const own = latest;
        void load(() => own === latest).catch((error) => console.warn(warning, error));
      };
      loadSoftly();
      const listening = [
        onDayChange(loadSoftly),
        phone.appState.onChange((state) => state === 'active' && loadSoftly()),
      ];
      return () => {
        latest = 0;
        for (const one of listening) one.remove();
      };
    }, [load, warning]),
  );
}
