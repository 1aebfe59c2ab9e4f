import { CommonActions } from '@react-navigation/core';
import { createContext, type ReactNode, useCallback, useContext, useMemo, useRef, useState } from 'react';
import { navigationRef } from '../../core/navigation/routes.ts';
import { canGoForward, nothingVisited, visit } from './navigationHistory.ts';

interface NavigationHistory {
  canGoForward: boolean;
  goForward: () => void;
  syncCurrentRoute: () => void;
}

const History = createContext<NavigationHistory>({
  canGoForward: false,
  goForward: () => {},
  syncCurrentRoute: () => {},
});

export const useNavigationHistory = () => useContext(History);

/** Remembers the visited routes, so that Next can return to a screen that Back has left. */
export function NavigationHistoryProvider({ children }: { children: ReactNode }) {
  const visited = useRef(nothingVisited);
  const [isForwardOpen, setForwardOpen] = useState(false);

  const syncCurrentRoute = useCallback(() => {
    const stack = navigationRef.isReady() ? navigationRef.getRootState()?.routes : undefined;
    if (!stack) return;
    const now = visit(visited.current, stack);
    visited.current = now;
    const trace = { routeName: stack.at(-1)?.name, historySize: now.entries.length, currentIndex: now.position };
    console.debug('[AcilDurumTrace] nav_route_sync', JSON.stringify(trace));
    setForwardOpen(canGoForward(now));
  }, []);

  const goForward = useCallback(() => {
    const { entries, position } = visited.current;
    const target = position + 1;
    if (!entries[target] || !navigationRef.isReady()) return;
    // With their keys, so that the covered screens keep their state.
    const routes = entries.slice(0, target + 1);
    navigationRef.dispatch(CommonActions.reset({ index: target, routes }));
  }, []);

  const history = useMemo(
    () => ({ canGoForward: isForwardOpen, goForward, syncCurrentRoute }),
    [isForwardOpen, goForward, syncCurrentRoute],
  );
  return <History value={history}>{children}</History>;
}
