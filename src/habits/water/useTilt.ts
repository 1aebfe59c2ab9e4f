import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useEffectEvent, useRef } from 'react';
import { phone } from '../../phone/index.ts';
import { followTilt, type Tilt } from './waterRules.ts';

const READING_EVERY_MS = 240;

/** Tells each time the phone is tilted as if to fill a glass, while the screen is in front. */
export function useTilt(onPour: () => void): void {
  const tilt = useRef<Tilt>({ isArmed: false, pouredAt: 0 });
  const pour = useEffectEvent(onPour);

  useFocusEffect(
    useCallback(() => {
      // A phone that is already on its side when the screen opens pours nothing.
      tilt.current = { ...tilt.current, isArmed: false };
      const reading = phone.motion?.subscribe(
        'accelerometer',
        READING_EVERY_MS,
        (sample) => {
          const before = tilt.current;
          tilt.current = followTilt(before, sample, Date.now());
          if (tilt.current.pouredAt !== before.pouredAt) pour();
        },
        (error) => console.warn('Su egme sensor hatasi:', error),
      );
      return () => reading?.remove();
    }, []),
  );
}
