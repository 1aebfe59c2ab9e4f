import { useEffect, useState } from 'react';
import { phone } from '../../phone/index.ts';

/** Whether the phone knows that it has no network. */
export function useIsOffline(): boolean {
  const [isOffline, setOffline] = useState(false);
  useEffect(() => {
    const listening = phone.network.onChange((isConnected) => setOffline(!isConnected));
    void phone.network.isConnected().then((isConnected) => setOffline(isConnected === false));
    return () => listening.remove();
  }, []);
  return isOffline;
}
