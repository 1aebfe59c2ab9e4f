/*
 * Answers the app's questions to an AI model: an estimate of a meal from its photo, and a draft of
 * a packaged product's nutrition record from the fields already known. Both count the try first,
 * then ask the model for JSON of a fixed shape, shorten its texts and refuse with 422 if no name
 * is left or the calories are below 1. A meal estimate is also learnt, after its answer is ready;
 * a draft is not.
 */
import { z } from 'zod';
import { type Ask, call } from '../http/calls.ts';
import { type Limit, limitTries } from '../http/limits.ts';
import { malformed, notFound, Refusal } from '../http/refusals.ts';
import { line, maybe, number, shortText, text } from '../http/shapes.ts';
import { DEFAULT_LANGUAGE } from '../i18n/texts.ts';
import { askModel } from './askModel.ts';
import { learnFood } from './learntFoods.ts';

/**
 * Both calls that ask the model share this limit, so photos and drafts of one account draw on the
 * same 60 tries.
 */
const questions: Limit = { name: 'AI', ofAccount: 60, fromAddress: 600, minutes: 60 };
/**
 * The limit of 10,485,760 bytes is for the whole form, so the photo itself must be a little
 * smaller.
 */
const MAX_PHOTO_BYTES = 10 * 1024 * 1024;
// Just below the app's own timeouts, so that it gets a reason.
const PHOTO_TIMEOUT_MS = 16_000;
const DRAFT_TIMEOUT_MS = 28_000;

// Every field is required: strict structured output allows no optional ones.
const calories = z.number().min(0).max(10_000);
/**
 * A figure out of range fails the whole answer; it is not cut to the nearest bound.
 */
const grams = z.number().min(0).max(10_000);
/**
 * Spread into both shapes, so that `tidyDescription` can take either answer.
 */
const described = { confidence: z.number().min(0).max(1), ingredients: z.array(z.string()), notes: z.string() };

const mealShape = z.object({
  isFood: z.boolean(),
  food: z.string(),
  calories,
  estimatedPortionGrams: grams,
  ...described,
});

/**
 * The draft's shape, its prompt and the fields the phone may send are all built from this list, so
 * a nutrient added here reaches the three together.
 */
const NUTRIENTS = ['fat', 'sugar', 'protein', 'carbohydrate', 'fiber', 'sodium', 'saturatedFat'];
const eachNutrient = <Shape>(shape: Shape) => Object.fromEntries(NUTRIENTS.map((name) => [name, shape]));

const draftShape = z.object({
  name: z.string(),
  amount: z.string(),
  calories,
  ...eachNutrient(grams),
  vitaminMineralSummary: z.string(),
  ...described,
});

/** A model's texts are outside input: one line each, and short. */
const tidy = (said: string, length: number) =>
  said
    .replace(/[\s\0]+/g, ' ')
    .trim()
    .slice(0, length);

/**
 * Blank names are dropped before the list is cut, so they do not use up the 20 places. Joined by
 * ", " the ingredients take at most 20 × 80 + 19 × 2 = 1638 characters.
 */
const tidyDescription = ({ ingredients, notes }: { ingredients: string[]; notes: string }) => ({
  ingredients: ingredients
    .map((name) => tidy(name, 80))
    .filter(Boolean)
    .slice(0, 20),
  notes: tidy(notes, 600),
});

/**
 * The language code becomes an English name, such as "Turkish" for "tr", because the prompts are
 * in English.
 */
const inLanguage = ({ language }: Ask) =>
  `Write every text in ${new Intl.DisplayNames('en', { type: 'language' }).of(language ?? DEFAULT_LANGUAGE)}.`;

/**
 * The keys named here are those of `mealShape`. Change both together, or good answers will fail
 * the check.
 */
const MEAL_PROMPT = `Estimate the food or drink in this photo, all of it together as one portion. If it shows a package or
a nutrition label, use the label's figures for one serving. Answer in JSON: isFood (false if there is neither food nor a
food label), food (a short name), calories (kcal), estimatedPortionGrams, confidence (0 to 1), ingredients (the main
ones), notes (one sentence on what you assumed).`;

/**
 * The last sentence gives the model a way out: an empty name, which `draftProduct` turns into a
 * refusal.
 */
const DRAFT_PROMPT = `Draft the nutrition record of one serving of a packaged food from the known fields below (0 means
unknown). Keep the known values. Answer in JSON: name, amount (the serving, such as "30 g"), calories (kcal),
${NUTRIENTS.join(', ')} (all in grams), vitaminMineralSummary, confidence (0 to 1), ingredients, notes. If you cannot
tell which product it is, leave the name empty: never invent one.`;

/**
 * The platform's own form parser does the work: the raw body is wrapped in a Response with the
 * request's content type, which carries the boundary between the parts. A broken form, a missing
 * photo and a photo sent as plain text all end as null and are refused as malformed.
 */
async function readPhoto({ body, request }: Ask): Promise<Buffer> {
  const headers = { 'Content-Type': request.headers['content-type'] ?? '' };
  const form = await new Response(body as BodyInit, { headers }).formData().catch(() => null);
  const file = form?.get('photo');
  const photo = file instanceof Blob ? Buffer.from(await file.arrayBuffer()) : null;
  if (photo?.subarray(0, 3).toString('hex') !== 'ffd8ff') throw malformed(); // how every JPEG begins
  return photo;
}

/** The photo is passed on and never stored. */
const estimateMeal = call('POST /ai/food-calorie-estimate', {
  session: 'user',
  rawBodyBytes: MAX_PHOTO_BYTES,
  async answer(ask) {
    await limitTries(ask, questions, ask.user.id); // first: a form of many tiny parts takes a second to read
    const photo = await readPhoto(ask);
    const { answer, model } = await askModel(ask.settings, {
      name: 'meal_estimate',
      shape: mealShape,
      parts: [
        { type: 'text', text: `${MEAL_PROMPT} ${inLanguage(ask)}` },
        { type: 'image_url', image_url: { url: `data:image/jpeg;base64,${photo.toString('base64')}` } },
      ],
      timeoutMs: ask.settings.aiTimeoutMs ?? PHOTO_TIMEOUT_MS,
    });
    // `isFood` serves the check below and is kept out of the result.
    const { isFood, ...said } = answer;
    // The tidied texts come after the spread, so they replace the raw ones.
    const result = { ...said, ...tidyDescription(said), food: tidy(said.food, 120), model, isEstimated: false };
    if (!isFood || !result.food || result.calories < 1) throw new Refusal(422, 'app.server.ai.noFood');
    // Comes after the check, so a refused answer is not learnt, and the phone does not wait for
    // the database.
    ask.inBackground(() => learnFood(ask.db, result, ask.now));
    return { success: true, result };
  },
});

/** No photos are stored, so no key has an estimate. */
const findEstimate = call('GET /photos/predict/:key', {
  session: 'user',
  answer() {
    throw notFound();
  },
});

/**
 * Longer text is cut to 2000 characters, not refused.
 */
const longText = maybe(text.transform((typed) => typed.slice(0, 2000)));

const draftProduct = call('POST /ai/barcode-nutrition-draft', {
  session: 'user',
  body: z.object({
    barcode: shortText,
    name: maybe(line),
    amount: maybe(line),
    calories: maybe(number),
    ...eachNutrient(maybe(number)),
    ingredientsText: longText,
    sourceNote: longText,
  }),
  async answer(ask) {
    await limitTries(ask, questions, ask.user.id);
    // The model gets the parsed body, so fields that the shape does not name are gone and long
    // texts are already cut.
    const { answer, model } = await askModel(ask.settings, {
      name: 'product_draft',
      shape: draftShape,
      parts: [{ type: 'text', text: `${DRAFT_PROMPT} ${inLanguage(ask)}\n${JSON.stringify(ask.body)}` }],
      timeoutMs: ask.settings.aiTimeoutMs ?? DRAFT_TIMEOUT_MS,
    });
    const description = tidyDescription(answer);
    const result = {
      ...answer,
      ...description,
      name: tidy(answer.name, 120),
      amount: tidy(answer.amount, 60),
      ingredientsText: description.ingredients.join(', '),
      vitaminMineralSummary: tidy(answer.vitaminMineralSummary, 600),
      model,
      isEstimated: true,
    };
    // A name of blanks has been trimmed to nothing by now, so it counts as "cannot tell".
    if (!result.name || result.calories < 1) throw new Refusal(422, 'barcode.aiDraftFailed');
    return { success: true, result };
  },
});

export const aiCalls = [estimateMeal, findEstimate, draftProduct];
