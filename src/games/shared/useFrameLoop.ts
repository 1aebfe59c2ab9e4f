import { useIsFocused } from '@react-navigation/core';
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { phone } from '../../phone/index.ts';
import { startFrameLoop } from './frameLoop.ts';

function onAppState(changed: () => void) {
  const listener = phone.appState.onChange(changed);
  return () => listener.remove();
}

/** False while the page is hidden or another screen covers this one. */
export function useIsInView(): boolean {
  const isActive = useSyncExternalStore(onAppState, () => phone.appState.current() === 'active');
  return useIsFocused() && isActive;
}

/**
 * Calls `onFrame` for each display frame while the game runs and is in view. Move things by `elapsedMs`, never by the
 * frame. Out of view the loop stops and `onOutOfView` is called, for a game that should wait for "Resume".
 */
export function useFrameLoop(isRunning: boolean, onFrame: (elapsedMs: number) => void, onOutOfView?: () => void) {
  const isInView = useIsInView();
  const frame = useEffectEvent(onFrame);
  const outOfView = useEffectEvent(() => onOutOfView?.());
  useEffect(() => {
    if (!isRunning) return;
    if (isInView) return startFrameLoop((elapsedMs) => frame(elapsedMs));
    outOfView();
  }, [isRunning, isInView]);
}
