import type { Network } from '../contract.ts';

export const network: Network = {
  isConnected: async () => navigator.onLine,
  onChange(listener) {
    const online = () => listener(true);
    const offline = () => listener(false);
    addEventListener('online', online);
    addEventListener('offline', offline);
    return {
      remove() {
        removeEventListener('online', online);
        removeEventListener('offline', offline);
      },
    };
  },
};
