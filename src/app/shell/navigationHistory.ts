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

/**
 * The way forward ends before a screen that was handed something: a photo's estimate or a document may be replaced, saved
 * or deleted since.
 */
export const canGoForward = ({ entries, position }: VisitedRoutes) => {
  const next = entries[position + 1];
  return next !== undefined && !next.params;
};

/** The history after the stack has changed. Going back keeps the way forward; a push, replace or reset cuts it. */
export function visit({ entries }: VisitedRoutes, stack: NavigationHistoryEntry[]): VisitedRoutes {
  const isKnownPath = stack.every(({ key }, i) => entries[i]?.key === key);
  return { entries: isKnownPath ? [...stack, ...entries.slice(stack.length)] : stack, position: stack.length - 1 };
}
