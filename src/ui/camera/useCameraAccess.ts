import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useRef, useState } from 'react';
import { phone } from '../../phone/index.ts';

/** "paused": the screen is covered or the app is in the background, so the camera must be closed. */
export type CameraAccess = 'checking' | 'missing' | 'not-determined' | 'denied' | 'granted' | 'paused';

async function readAccess(mayAsk: boolean): Promise<CameraAccess> {
  const { camera } = phone;
  try {
    if (!camera || !(await camera.hasBackCamera())) return 'missing';
    const permission = await camera.permission();
    return permission !== 'granted' && mayAsk ? await camera.requestPermission() : permission;
  } catch (error) {
    console.warn('Kamera izin kontrolu basarisiz', error);
    return 'denied';
  }
}

/** Checked again on every return to the screen or the app: the user may have been to the settings. */
export function useCameraAccess(asksAtOnce: boolean) {
  const [access, setAccess] = useState<CameraAccess>('checking');
  /** Counts the checks and the pauses: an answer that comes after a later one is dropped, or the camera would open unseen. */
  const latest = useRef(0);

  const check = useCallback(async (mayAsk: boolean) => {
    const own = ++latest.current;
    const found = await readAccess(mayAsk);
    if (own === latest.current) setAccess(found);
  }, []);

  useFocusEffect(
    useCallback(() => {
      const pause = () => {
        latest.current += 1;
        setAccess((before) => (before === 'granted' ? 'paused' : before));
      };
      const listener = phone.appState.onChange((state) => (state === 'active' ? void check(false) : pause()));
      void check(asksAtOnce);
      return () => {
        listener.remove();
        pause();
      };
    }, [asksAtOnce, check]),
  );

  return { access, request: () => check(true) };
}
