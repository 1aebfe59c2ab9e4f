/*
 * Derives 'active' or 'background' from the page's visibility and reports a change once to a
 * listener, though several events may tell of it.
 */
import type { AppState } from '../contract.ts';
import { listen } from './listen.ts';

const current = () => (globalThis.document?.visibilityState === 'hidden' ? 'background' : 'active');

export const appState: AppState = {
  current,
  onChange(listener) {
    let last: string = current();
    const changed = (event: Event) => {
      // At `pagehide` the document may still count as visible, so the event type decides.
      const state = event.type === 'pagehide' ? 'background' : current();
      if (state === last) return;
      last = state;
      listener(state);
    };
    const visibility = listen(globalThis.document, ['visibilitychange'], changed);
    const leaving = listen(globalThis.window, ['pagehide', 'pageshow'], changed);
    return {
      remove() {
        visibility.remove();
        leaving.remove();
      },
    };
  },
};
