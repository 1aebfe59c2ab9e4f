import type { Network } from '../contract.ts';
import { listen } from './listen.ts';

export const network: Network = {
  isConnected: async () => navigator.onLine ?? null,
  onChange: (listener) =>
    listen(globalThis.window, ['online', 'offline'], (event) => listener(event.type === 'online')),
};
