import type { AppState } from '../contract.ts';

const current = () => (document.visibilityState === 'visible' ? 'active' : 'background');

export const appState: AppState = {
  current,
  onChange(listener) {
    const changed = () => listener(current());
    const leaving = () => listener('background');
    document.addEventListener('visibilitychange', changed);
    addEventListener('pagehide', leaving);
    return {
      remove() {
        document.removeEventListener('visibilitychange', changed);
        removeEventListener('pagehide', leaving);
      },
    };
  },
};
