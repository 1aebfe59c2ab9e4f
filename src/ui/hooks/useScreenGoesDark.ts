import { useSyncExternalStore } from 'react';
import { phone } from '../../phone/index.ts';

function subscribe(listener: () => void): () => void {
  const listening = phone.wakeLock.onChange?.(listener);
  return () => listening?.remove();
}

/** Whether the phone refuses to keep the screen on, although something asks for it. */
export const useScreenGoesDark = () => useSyncExternalStore(subscribe, () => phone.wakeLock.isRefused?.() ?? false);
