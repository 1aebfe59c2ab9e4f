/** The place of a row in a ranking, counted from 1. Whoever has no points has none, and so no medal and no bonus. */
export const placeAt = (index: number, points: number) => (points > 0 ? index + 1 : undefined);
