/*
 * Checks that stored product replies are mapped to the right portion and calories, with one table
 * row for each barcode in the truth.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { mapOpenFoodFactsProduct } from '../../src/nutrition/barcode/products.ts';
import { portionGramsOf } from '../../src/shared/foodAmounts.ts';

/** Real replies of Open Food Facts: each must give its portion's calories within 1 kcal. */
export default async function play(folder: string): Promise<boolean> {
  const read = (name: string) => JSON.parse(readFileSync(join(folder, `${name}.json`), 'utf8'));
  const truth: Record<string, { grams: number | null; calories: number }> = read('truth');
  const rows = Object.entries(truth).map(([barcode, { grams, calories }]) => {
    // A reply that gives no product or no calories ends up as NaN, which fails the comparison
    // below instead of throwing.
    const { amount = '', calories: found = Number.NaN } = mapOpenFoodFactsProduct(read(barcode), barcode, String) ?? {};
    const isRight =
      Math.abs(found - calories) <= 1 && (grams === null || portionGramsOf(amount, 'en') === Math.round(grams));
    return { barcode, amount, grams, found, calories, isRight };
  });
  console.table(rows);
  return rows.every(({ isRight }) => isRight);
}
