/** A number from 0 up to but not including 1, as `Math.random` gives. */
export type Random = () => number;

/** A shuffled copy (Fisher-Yates). */
export function shuffle<T>(items: readonly T[], random: Random): T[] {
  const shuffled = [...items];
  for (let i = shuffled.length - 1; i > 0; i -= 1) {
    const j = Math.floor(random() * (i + 1));
    [shuffled[i], shuffled[j]] = [shuffled[j] as T, shuffled[i] as T];
  }
  return shuffled;
}

/** One item of a list that is not empty. */
export const pickOne = <T>(items: readonly T[], random: Random) => items[Math.floor(random() * items.length)] as T;
