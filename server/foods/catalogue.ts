import { z } from 'zod';
import { timesOf } from '../../src/shared/foodAmounts.ts';
import { isGuess, PRODUCT_CODE, withoutBlanks } from '../../src/shared/foodCodes.ts';
import { MAX_GRAMS, MAX_KCAL } from '../../src/shared/foodLimits.ts';
import { roundTo, toAmount } from '../../src/shared/numbers.ts';
import { refuseEndedSession } from '../accounts/sessions.ts';
import { type Db, withLock } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { malformed, notFound } from '../http/refusals.ts';
import { label, line, maybe, number, text } from '../http/shapes.ts';
import { DEFAULT_LANGUAGE, type Language } from '../i18n/texts.ts';

const barcode = text.transform(withoutBlanks).pipe(z.string().regex(PRODUCT_CODE));
const grams = maybe(number.min(0).max(MAX_GRAMS));
const words = maybe(text).transform((value) => (value ?? '').slice(0, 5000));

/** A public database may have named the product at length: what is too long is cut. */
const title = label.pipe(line);

const nutrients = z.object({
  fat: grams,
  sugar: grams,
  protein: grams,
  carbohydrate: grams,
  fiber: grams,
  sodium: grams,
  saturated_fat: grams,
});

const food = nutrients.extend({
  barcode, // phones make up keys for foods without one, which are of no use to others
  name: title.pipe(z.string().min(1)),
  amount: maybe(title),
  calories: maybe(number.min(0).max(MAX_KCAL)),
  ingredients_text: words,
  vitamin_mineral_summary: words,
  ai_notes: words,
  ai_confidence: maybe(number.min(0)).transform((value = 0) => Math.min(1, value)),
  ai_model: words,
});
type Food = z.output<typeof food>;

/** What is known of a barcode, the best first: an administrator's word, else that of the member who told last. */
async function findFoods(db: Db, barcode: string) {
  const stored = await db
    .selectFrom('foods')
    .select(['source', 'data'])
    .where('barcode', '=', barcode)
    .orderBy('source') // "admin" before "member"
    .orderBy('changedAt', 'desc')
    .execute();
  return stored.flatMap(({ source, data }) => {
    const read = food.safeParse(JSON.parse(data)); // older rows had no limits
    return read.success ? { ...read.data, source } : [];
  });
}

/** Fills in what the sender has left out. For another amount the nutrients follow the calories. */
function withKnown(sent: Food, known: Partial<Food>, language: Language) {
  const isSame = !sent.amount || timesOf(sent.amount, known.amount ?? '', language ?? DEFAULT_LANGUAGE) === 1;
  const times = isSame ? 1 : toAmount(Number(sent.calories) / Number(known.calories));
  const nutrientOf = (name: keyof z.output<typeof nutrients>) => {
    const followed = roundTo(Number(known[name]) * times, 4);
    return sent[name] ?? (times > 0 && followed <= MAX_GRAMS ? followed : undefined);
  };
  return {
    ...sent,
    amount: sent.amount || known.amount,
    calories: sent.calories ?? (isSame ? known.calories : undefined),
    ingredients_text: sent.ingredients_text || known.ingredients_text,
    vitamin_mineral_summary: sent.vitamin_mineral_summary || known.vitamin_mineral_summary,
    ...Object.fromEntries(nutrients.keyof().options.map((name) => [name, nutrientOf(name)])),
  };
}

async function describeFood(db: Db, barcode: string) {
  const known = await findFoods(db, barcode);
  const [best] = known;
  if (!best) throw notFound();
  const isVerified = best.source === 'admin';
  return {
    ...best,
    verification_status: isVerified ? 'verified' : 'community',
    quality_score: isVerified ? 1 : ([0.5, 0.7][known.length - 1] ?? 0.8),
    contribution_count: known.length,
  };
}

export const foodCalls = [
  call('GET /endpoints/food_catalog.php?action=lookup', {
    session: 'none',
    query: z.object({ barcode }),
    answer: async ({ db, query }) => ({ success: true, product: await describeFood(db, query.barcode) }),
  }),

  call('POST /endpoints/food_catalog.php?action=upsert', {
    session: 'none', // a phone without one would resend the food for ever
    queued: true,
    body: food.extend({ source: text }),
    answer: async ({ db, user, body: { source, ...sent }, now, request, language, t }) => {
      await refuseEndedSession({ db, user, request });
      const role = source === 'admin' && user?.role === 'admin' ? ('admin' as const) : ('member' as const);
      if (!user || isGuess(sent.ai_model)) throw malformed();
      await withLock(db, `food ${sent.barcode}`, async (tx) => {
        const [known = { amount: t('barcode.defaultAmount') }] = await findFoods(tx, sent.barcode);
        const told = { source: role, changedAt: now, data: JSON.stringify(withKnown(sent, known, language)) };
        await tx
          .insertInto('foods')
          .values({ barcode: sent.barcode, contributor: user.id, ...told })
          .onConflict((taken) =>
            taken
              .columns(['barcode', 'contributor'])
              .doUpdateSet(told)
              // What an administrator has verified stays so when the same person scans it as a member.
              .where('foods.source', 'in', ['member', told.source]),
          )
          .execute();
      });
      return { success: true };
    },
  }),
];
