import { type RequestOptions, request } from '../../core/clients/request.ts';
import { APP_CONFIG } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { isDemoLocalOnlyMode } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import type { Nutrients } from '../amounts.ts';
import {
  type BarcodeNutritionDraft,
  createEstimatedFallback,
  DEMO_KEY,
  demoPrediction,
  type FoodPrediction,
  normalizeBarcodeDraftPayload,
  normalizePayload,
} from './prediction.ts';

// The app's only client of the AI calls.

const ESTIMATE_TIMEOUT_MS = 18_000;
const DRAFT_TIMEOUT_MS = 30_000;

const t = (key: string) => i18n.t(key);

/** Its message is for the user. */
export class FoodVisionError extends Error {
  override readonly name = 'FoodVisionError';
  readonly code: 'NETWORK' | 'SERVER' | 'INVALID_RESPONSE';
  readonly status?: number;

  constructor(message: string, code: FoodVisionError['code'], status?: number) {
    super(message);
    this.code = code;
    this.status = status;
  }
}

function readErrorMessage(data: unknown): string | undefined {
  const { message, error, detail } = Object(data);
  return [message, error, detail].map((text) => (typeof text === 'string' ? text.trim() : '')).find(Boolean);
}

/** The key of why no photo can be analysed, known before one is taken. */
export async function whyNoAnalysis(): Promise<string | undefined> {
  if (!APP_CONFIG.api.aiBaseUrl || !APP_CONFIG.hasAi) return 'app.server.ai.off';
  // The server would refuse it, so the demo user's photo need not leave the phone.
  return (await isDemoLocalOnlyMode()) ? 'app.nutrition.ai.signIn' : undefined;
}

async function askAi<Result>(path: string, options: RequestOptions, read: (data: unknown) => Result | null) {
  const reason = await whyNoAnalysis();
  if (reason) throw new FoodVisionError(t(reason), 'SERVER');
  const { ok, status, data } = await request(APP_CONFIG.api.aiBaseUrl + path, options).catch((error: Error) => {
    const key = error.name === 'TimeoutError' ? 'app.nutrition.ai.timeout' : 'app.nutrition.ai.unreachable';
    throw new FoodVisionError(t(key), 'NETWORK');
  });
  if (!ok) {
    throw new FoodVisionError(
      readErrorMessage(data) ?? i18n.t('app.nutrition.ai.failed', { status }),
      'SERVER',
      status,
    );
  }
  const result = read(data);
  if (!result) throw new FoodVisionError(t('app.nutrition.ai.invalid'), 'INVALID_RESPONSE', status);
  return result;
}

const guess = (hint: string, reason: string) =>
  createEstimatedFallback(hint, `${reason} ${t('app.nutrition.ai.guessShown')}`, t);

/** Never rejects: a failure gives the built-in guess, whose note says why. */
export async function tahminEtFotograftan(photoPath: string): Promise<FoodPrediction> {
  try {
    const body = new FormData();
    body.set('photo', new Blob([await phone.files.read(photoPath)], { type: 'image/jpeg' }), 'meal-photo.jpg');
    const options = { method: 'POST', body, timeoutMs: ESTIMATE_TIMEOUT_MS };
    return await askAi('/ai/food-calorie-estimate', options, normalizePayload);
  } catch (error) {
    return guess(photoPath, error instanceof FoodVisionError ? error.message : t('app.phone.fileGone'));
  }
}

/** The estimate that the server has for a photo's key. Never rejects. */
export async function tahminEtKayitliFotograftan(key: string): Promise<FoodPrediction> {
  if (key === DEMO_KEY) return demoPrediction(t);
  const path = `/photos/predict/${encodeURIComponent(key)}`;
  return askAi(path, { timeoutMs: ESTIMATE_TIMEOUT_MS }, normalizePayload).catch(() =>
    guess(key, t('app.nutrition.ai.unreachable')),
  );
}

export interface DraftRequest extends Partial<Nutrients> {
  barcode: string;
  name?: string;
  amount?: string;
  calories?: number;
  ingredientsText?: string;
  sourceNote?: string;
}

/** Rejects with a `FoodVisionError`. */
export const barkodIcinAiTaslakOlustur = (body: DraftRequest): Promise<BarcodeNutritionDraft> =>
  askAi('/ai/barcode-nutrition-draft', { method: 'POST', body, timeoutMs: DRAFT_TIMEOUT_MS }, (data) =>
    normalizeBarcodeDraftPayload(data, t('barcode.defaultAmount')),
  );
