import { z } from 'zod';
import app from '../../package.json' with { type: 'json' };
import { type Ask, call } from '../http/calls.ts';
import { type Limit, limitTries } from '../http/limits.ts';
import { notFound, Refusal } from '../http/refusals.ts';
import { text } from '../http/shapes.ts';
import type { Settings } from '../settings.ts';
import { askOnce, askOutside, errorWithCode, withQuery } from './askOutside.ts';

/*
 * Services that the app cannot ask by itself. Their replies go through unchanged. The limits keep one address from using
 * up what the service allows to all: the first number is that of the whole server.
 */
const EVERYBODY = 'everybody';
const EVER = 100 * 365;

const translations: Limit = { name: 'translations', ofAccount: 1_000_000, fromAddress: 5000, minutes: 60 };
const routes: Limit = { name: 'routes', ofAccount: 100_000, fromAddress: 1500, minutes: 60 };
const openFoodFacts: Limit = { name: 'Open Food Facts', ofAccount: 15, fromAddress: 10, minutes: 1 };
const upcItemDb: Limit = { name: 'UPCitemdb', ofAccount: 100, fromAddress: 30, minutes: 24 * 60 };

/** A list that begins with the list of translated pieces. */
const translation = z.tuple([z.array(z.unknown()).min(1)]).rest(z.unknown());

const translate = call('GET /translate_a/single', {
  session: 'none',
  query: z.object({ tl: z.string().regex(/^[a-z]{2,3}(-[A-Za-z]{2,4})?$/), q: text.pipe(z.string().min(1).max(800)) }),
  answer: (ask) => {
    const { db, settings, query } = ask;
    const { translationUrl } = settings;
    if (!translationUrl) throw new Refusal(404, 'app.server.translationOff');
    return askOnce(db, `translation ${query.tl} ${query.q}`, async () => {
      await limitTries(ask, translations, EVERYBODY);
      const asked = { client: 'gtx', sl: 'en', tl: query.tl, dt: 't', q: query.q };
      const reply = translation.safeParse(await askOutside(withQuery(`${translationUrl}/translate_a/single`, asked)));
      if (!reply.success) throw new Refusal(502, 'app.server.translationFailed');
      return { reply: reply.data, days: EVER };
    });
  },
});

/** In this form even a wrong key is answered with HTTP 200. */
const failedRoute = z.object({ status: z.string().regex(/^(?!(OK|ZERO_RESULTS)$)[A-Z_]{1,30}$/) });

const place = z.string().regex(/^-?\d{1,3}(\.\d+)?,-?\d{1,3}(\.\d+)?$/);

const findRoute = call('GET /maps/api/directions/json', {
  session: 'none',
  query: z.object({ origin: place, destination: place }),
  answer: async (ask) => {
    const { directionsUrl, directionsKey } = ask.settings;
    if (!directionsUrl) return { status: 'REQUEST_DENIED', error_message: ask.t('app.server.routesOff') };
    await limitTries(ask, routes, EVERYBODY);
    // Not kept: a route tells where somebody lives.
    const { origin, destination } = ask.query;
    const asked = { origin, destination, mode: 'walking', alternatives: 'false', key: directionsKey ?? '' };
    const reply = (await askOutside(withQuery(directionsUrl, asked))) ?? { status: 'NOT_FOUND' };
    const { data: failed } = failedRoute.safeParse(reply);
    if (failed) ask.log.error({ err: errorWithCode(failed.status) }, 'No walking route');
    return reply;
  },
});

/** Open Food Facts asks its callers to name their version and an address. */
const userAgentOf = ({ supportEmail }: Settings) => `Velmora/${app.version}${supportEmail ? ` (${supportEmail})` : ''}`;

/** Asks a public database for a product. It stays known for a month, and unknown for a day. */
async function findProduct(ask: Ask<'none'>, limit: Limit, address: URL, isKnown: z.ZodType): Promise<object> {
  const reply = await askOnce(ask.db, address.href, async () => {
    await limitTries(ask, limit, EVERYBODY);
    const found = isKnown.safeParse(await askOutside(address, userAgentOf(ask.settings)));
    return found.success ? { reply: found.data, days: 30 } : { reply: null, days: 1 };
  });
  if (!reply) throw notFound();
  return reply;
}

/** What the app reads of a product; the whole of it can take some hundred kB. */
const FIELDS =
  'code,brands,product_name,quantity,serving_size,serving_quantity,serving_quantity_unit,nutriments,ingredients_text,ingredients_text_tr';

const findInOpenFoodFacts = call('GET /api/v2/product/:barcode(^\\d+).json', {
  session: 'none',
  answer: (ask) => {
    const path = `/api/v2/product/${ask.params.barcode}.json`;
    const address = withQuery(ask.settings.openFoodFactsUrl + path, { fields: FIELDS });
    return findProduct(ask, openFoodFacts, address, z.looseObject({ product: z.looseObject({}) }));
  },
});

const findInUpcItemDb = call('GET /prod/trial/lookup', {
  session: 'none',
  query: z.object({ upc: z.string().regex(/^\d+$/) }),
  answer: (ask) => {
    const address = withQuery(`${ask.settings.upcItemDbUrl}/prod/trial/lookup`, { upc: ask.query.upc });
    return findProduct(ask, upcItemDb, address, z.looseObject({ items: z.array(z.unknown()).min(1) }));
  },
});

export const outsideCalls = [translate, findRoute, findInOpenFoodFacts, findInUpcItemDb];
