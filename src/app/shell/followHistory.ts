import { StackActions } from '@react-navigation/core';
import type { navigationRef } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';

/**
 * Connects the phone's Back key to the stack: it closes what is open on a screen, else it goes back one screen. For
 * that the browser's history holds one entry for each covered screen, and one more while something is open.
 */
export function followHistory(nav: typeof navigationRef): () => void {
  let have = 0;
  let going = false;
  let isHeld = false;
  const covered = () => nav.getRootState()?.index ?? 0;
  const want = () => covered() + (isHeld ? 1 : 0);
  const settle = () => {
    if (going) return;
    while (have < want()) {
      have += 1;
      history.pushState({ depth: have }, '');
    }
    if (have > want()) {
      going = true;
      history.go(want() - have);
    }
  };
  const popped = (event: PopStateEvent) => {
    have = (event.state as { depth?: number } | null)?.depth ?? 0;
    if (going) going = false;
    else if (have < want() && !phone.backKey.press() && have < covered()) {
      nav.dispatch(StackActions.pop(covered() - have));
    }
    settle(); // puts the entry back when a screen refused to go, or Forward was pressed
  };
  history.replaceState({ depth: 0 }, '');
  addEventListener('popstate', popped);
  const offState = nav.addListener('state', settle);
  const offHeld = phone.backKey.onChange?.((held) => {
    isHeld = held;
    settle();
  });
  settle();
  return () => {
    removeEventListener('popstate', popped);
    offState();
    offHeld?.remove();
  };
}
