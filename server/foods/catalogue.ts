import { z } from 'zod';
import { isGuess, PRODUCT_CODE, withoutBlanks } from '../../src/shared/foodCodes.ts';
import { MAX_GRAMS, MAX_KCAL } from '../../src/shared/foodLimits.ts';
import type { Db } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { malformed, notFound, signInFirst } from '../http/refusals.ts';
import { label, line, maybe, number, text } from '../http/shapes.ts';

const barcode = text.transform(withoutBlanks).pipe(z.string().regex(PRODUCT_CODE));
const amountUpTo = (most: number) => maybe(number.min(0).max(most)).transform((value) => value ?? 0);
const grams = amountUpTo(MAX_GRAMS);
const words = maybe(text).transform((value) => (value ?? '').slice(0, 5000));

/** A public database may have named the product at length: what is too long is cut. */
const title = label.pipe(line);

const food = z.object({
  barcode, // phones make up keys for foods without one, which are of no use to others
  name: title.pipe(z.string().min(1)),
  amount: title,
  calories: amountUpTo(MAX_KCAL),
  fat: grams,
  sugar: grams,
  protein: grams,
  carbohydrate: grams,
  fiber: grams,
  sodium: grams,
  saturated_fat: grams,
  ingredients_text: words,
  vitamin_mineral_summary: words,
  ai_notes: words,
  ai_confidence: amountUpTo(Number.POSITIVE_INFINITY).transform((value) => Math.min(1, value)),
  ai_model: words,
});
type Food = z.output<typeof food>;

/** What is known of a barcode: an administrator's word, else that of the member who told last. */
async function findFood(db: Db, barcode: string) {
  const stored = await db
    .selectFrom('foods')
    .select(['source', 'data'])
    .where('barcode', '=', barcode)
    .orderBy('source') // "admin" before "member"
    .orderBy('changedAt', 'desc')
    .execute();
  const known = stored.filter(({ data }) => food.safeParse(JSON.parse(data)).success); // older rows had no limits
  const [best] = known;
  if (!best) throw notFound();
  const isVerified = best.source === 'admin';
  return {
    ...(JSON.parse(best.data) as Food),
    verification_status: isVerified ? 'verified' : 'community',
    quality_score: isVerified ? 1 : ([0.5, 0.7][known.length - 1] ?? 0.8),
    contribution_count: known.length,
    source: best.source,
  };
}

export const foodCalls = [
  call('GET /endpoints/food_catalog.php?action=lookup', {
    session: 'none',
    query: z.object({ barcode }),
    answer: async ({ db, query }) => ({ success: true, product: await findFood(db, query.barcode) }),
  }),

  call('POST /endpoints/food_catalog.php?action=upsert', {
    session: 'none', // a phone without one would resend the food for ever
    queued: true,
    body: food.extend({ source: text }),
    answer: async ({ db, user, body: { source, ...sent }, now, request }) => {
      if (!user && request.headers.authorization) throw signInFirst();
      const role = source === 'admin' && user?.role === 'admin' ? ('admin' as const) : ('member' as const);
      if (!user || isGuess(sent.ai_model)) throw malformed();
      const told = {
        source: role,
        changedAt: now,
        data: JSON.stringify(sent),
      };
      await db
        .insertInto('foods')
        .values({ barcode: sent.barcode, contributor: user.id, ...told })
        .onConflict((known) =>
          known
            .columns(['barcode', 'contributor'])
            .doUpdateSet(told)
            // What an administrator has verified stays so when the same person scans it as a member.
            .where('foods.source', 'in', ['member', told.source]),
        )
        .execute();
      return { success: true };
    },
  }),
];
