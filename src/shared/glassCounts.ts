/** What each of a user's phones has added and taken away on one day. */
export type GlassCounts = Record<string, [added: number, taken: number]>;

/**
 * A phone changes its own numbers alone, and they never fall: of two copies the larger one is the later. So every copy
 * that is laid together ends up the same, in whatever order and however often they come.
 */
export function mergeGlasses(...copies: GlassCounts[]): GlassCounts {
  const merged: GlassCounts = {};
  for (const [phoneId, [added, taken]] of copies.flatMap(Object.entries) as [string, [number, number]][]) {
    const [mostAdded, mostTaken] = merged[phoneId] ?? [0, 0];
    merged[phoneId] = [Math.max(mostAdded, added), Math.max(mostTaken, taken)];
  }
  return merged;
}

const balance = (counts: GlassCounts) => Object.values(counts).reduce((sum, [added, taken]) => sum + added - taken, 0);

/** Two phones can have taken away the same last glass. */
export const totalGlasses = (counts: GlassCounts) => Math.max(0, balance(counts));

/** The counts after glasses more or less on one phone: the total changes by as many, but never falls below none. */
export function withGlasses(counts: GlassCounts, phoneId: string, by: number): GlassCounts {
  const total = totalGlasses(counts);
  const after = Math.max(0, total + by);
  if (after === total) return counts;
  const change = after - balance(counts);
  const [added, taken] = counts[phoneId] ?? [0, 0];
  return { ...counts, [phoneId]: [added + Math.max(0, change), taken + Math.max(0, -change)] };
}
