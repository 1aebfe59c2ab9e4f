/** One visited route. */
export interface NavigationHistoryEntry {
  /** The key that the stack gave this entry. */
  key: string;
  name: string;
  params?: object;
}

export interface VisitedRoutes {
  /** The stack, followed by the routes that Back has left. */
  entries: NavigationHistoryEntry[];
  /** The entry now shown; -1 while there is none. */
  position: number;
}

export const nothingVisited: VisitedRoutes = { entries: [], position: -1 };

export const canGoForward = ({ entries, position }: VisitedRoutes) => position >= 0 && position < entries.length - 1;

/** The history after the stack has changed. Going back keeps the way forward; a push, replace or reset cuts it. */
export function visit({ entries }: VisitedRoutes, stack: NavigationHistoryEntry[]): VisitedRoutes {
  const isKnownPath = stack.every(({ key }, i) => entries[i]?.key === key);
  return { entries: isKnownPath ? [...stack, ...entries.slice(stack.length)] : stack, position: stack.length - 1 };
}
