import { CommonActions, createNavigationContainerRef, type ParamListBase } from '@react-navigation/core';
import { createContext, type ReactNode, useCallback, useContext, useMemo, useRef, useState } from 'react';
import { canGoForward, nothingVisited, visit } from './navigationHistory.ts';

/** The handle of the navigation container, for code outside the screens. */
export const navigationRef = createNavigationContainerRef<ParamListBase>();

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
    const route = navigationRef.isReady() ? navigationRef.getCurrentRoute() : undefined;
    if (!route?.key || !route.name) return;
    const { key, name, params } = route;
    const { visited: now, kind } = visit(visited.current, { key, name, params });
    visited.current = now;
    const trace = {
      routeName: name,
      routeKey: key,
      params: params ?? null,
      historySize: now.entries.length,
      currentIndex: now.position,
      kind,
    };
    console.debug('[AcilDurumTrace] nav_route_sync', JSON.stringify(trace));
    setForwardOpen(canGoForward(now));
  }, []);

  const goForward = useCallback(() => {
    const { entries, position } = visited.current;
    const target = position + 1;
    if (!entries[target] || !navigationRef.isReady()) return;
    const routes = entries.slice(0, target + 1).map(({ name, params }) => ({ name, params }));
    navigationRef.dispatch(CommonActions.reset({ index: target, routes }));
  }, []);

  const history = useMemo(
    () => ({ canGoForward: isForwardOpen, goForward, syncCurrentRoute }),
    [isForwardOpen, goForward, syncCurrentRoute],
  );
  return <History value={history}>{children}</History>;
}
