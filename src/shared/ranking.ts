/**
 * The place of a row by one of its figures, counted from 1. Equal figures share a place. Whoever has no points has none, and
 * so no medal and no bonus.
 */
export const rankOf = <Field extends string>(
  field: Field,
  row: { [F in Field]?: number },
  rows: (typeof row)[],
): number | undefined => {
  const points = row[field] ?? 0;
  return points > 0 ? 1 + rows.filter((other) => (other[field] ?? 0) > points).length : undefined;
};
