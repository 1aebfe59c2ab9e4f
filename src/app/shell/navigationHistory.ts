/** One visited route. */
export interface NavigationHistoryEntry {
  /** The key that the stack gave this entry. */
  key: string;
  name: string;
  params?: object;
}

export interface VisitedRoutes {
  entries: NavigationHistoryEntry[];
  /** The entry now shown; -1 while there is none. */
  position: number;
}

type Kind = 'update_current' | 'backward_existing' | 'forward_existing' | 'jump_existing' | 'push_new';

export const nothingVisited: VisitedRoutes = { entries: [], position: -1 };

export const canGoForward = ({ entries, position }: VisitedRoutes) => position >= 0 && position < entries.length - 1;

/** Takes up where the user is now. Whoever went back and then opens something new leaves the old way forward behind. */
export function visit(
  { entries, position }: VisitedRoutes,
  entry: NavigationHistoryEntry,
): { visited: VisitedRoutes; kind: Kind } {
  const near = [position, position - 1, position + 1];
  const known = [...near, ...entries.keys()].find((i) => entries[i]?.key === entry.key);
  if (known === undefined) {
    const kept = entries.slice(0, position + 1);
    return { visited: { entries: [...kept, entry], position: kept.length }, kind: 'push_new' };
  }
  const kinds: Kind[] = ['update_current', 'backward_existing', 'forward_existing'];
  return {
    visited: { entries: entries.with(known, entry), position: known },
    kind: kinds[near.indexOf(known)] ?? 'jump_existing',
  };
}
