import { request } from '../../core/clients/request.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { findFoodByBarcode, foodTextKeys } from '../../core/records/nutrition/foods.ts';
import { endpoint } from '../../core/sync/remote.ts';
import { isGuess, PRODUCT_CODE } from '../../shared/foodCodes.ts';
import {
  type BarcodeLookupResult,
  mapBackendProduct,
  mapFoodRecordToBarcodeResult,
  mapOpenFoodFactsProduct,
  mapUpcItem,
  normalizeBarcode,
} from './products.ts';

const TIMEOUT_MS = 8000;

const t = (key: string) => i18n.t(key);

/** Null for a product that the source does not know. Rejects when the source cannot tell. */
async function ask(path: string): Promise<unknown> {
  const { ok, status, data } = await request(path, { withoutSession: true, timeoutMs: TIMEOUT_MS });
  if (status >= 500 || status === 429) throw new Error(`HTTP ${status}`);
  return ok ? data : null;
}

export const findFoodByBarcodeFromCatalog = async (barcode: string) =>
  mapBackendProduct(await ask(endpoint('food_catalog', 'lookup', { barcode })), t);

// The public databases are asked through the app's server, which caches their replies.
export const findFoodByBarcodeFromOpenFoodFacts = async (barcode: string) =>
  mapOpenFoodFactsProduct(await ask(`/api/v2/product/${encodeURIComponent(barcode)}.json`), barcode, t);

export const findFoodByBarcodeFromUpcItemDb = async (barcode: string) =>
  mapUpcItem(await ask(`/prod/trial/lookup?${new URLSearchParams({ upc: barcode })}`), barcode, t);

const SOURCES = [findFoodByBarcodeFromCatalog, findFoodByBarcodeFromOpenFoodFacts, findFoodByBarcodeFromUpcItemDb];

/** Asks the sources in turn. Null when none knows the code; rejects when none found it and one could not be reached. */
export async function findFoodByBarcodeFromFreeSources(typed: string): Promise<BarcodeLookupResult | null> {
  const barcode = normalizeBarcode(typed);
  if (!PRODUCT_CODE.test(barcode)) return null;
  let failure: unknown;
  for (const find of SOURCES) {
    try {
      const product = await find(barcode);
      if (product) return product;
    } catch (error) {
      failure = error;
    }
  }
  if (failure) throw failure;
  return null;
}

/** From the phone's own foods. One without an amount only corrects the catalogue's. */
async function findOwnProduct(typed: string): Promise<BarcodeLookupResult | null> {
  const own = await findFoodByBarcode(normalizeBarcode(typed));
  if (!own?.amount) return null;
  const keys = foodTextKeys(own.id);
  return mapFoodRecordToBarcodeResult(
    { ...own, name: keys ? t(keys.name) : own.name, amount: keys?.amount ? t(keys.amount) : own.amount },
    t,
  );
}

/** The phone's own foods first, then the sources. */
export const findProduct = async (typed: string): Promise<BarcodeLookupResult | null> =>
  (await findOwnProduct(typed)) ?? findFoodByBarcodeFromFreeSources(typed);

/** What everybody is told of the code. The phone's own food stands for it only where the sources know or say nothing. */
export async function findSharedProduct(typed: string): Promise<BarcodeLookupResult | null> {
  const found = await findOwnProduct(typed);
  const own = isGuess(found?.aiModel) ? null : found;
  try {
    return (await findFoodByBarcodeFromFreeSources(typed)) ?? own;
  } catch (error) {
    if (own) return own;
    throw error;
  }
}
