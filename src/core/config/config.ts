import { phone } from '../../phone/index.ts';

const PLACEHOLDER = /^(ornek|example|your-|degistir|placeholder)/i;

/** A setting of the phone's configuration: unset when it is empty or still the placeholder of a template. */
export function normalizeUrl(value: unknown): string | null {
  const text = String(value ?? '').trim();
  return text === '' || PLACEHOLDER.test(text) ? null : text.replace(/\/+$/, '');
}

/** The app is served by its own backend, so the page's origin is the address to fall back on. */
export const resolveConfigUrl = (value: unknown, builtIn = globalThis.location?.origin ?? '') =>
  normalizeUrl(value) ?? normalizeUrl(builtIn) ?? '';

const constants = phone.VelmoraAppConfig?.getConstantsMap?.() ?? {};

const baseUrl = resolveConfigUrl(constants.apiUrl);

export const APP_CONFIG = {
  api: { baseUrl, aiBaseUrl: resolveConfigUrl(constants.aiApiUrl) },
  // Directions are asked through the backend, which holds the key of the outside service.
  maps: { directionsApiKey: '', directionsEndpoint: `${baseUrl}/maps/api/directions/json` },
} as const;

export const API_URL = APP_CONFIG.api.baseUrl;
export const VELMORA_AI_API_URL = APP_CONFIG.api.aiBaseUrl;
export const OPENAI_FOOD_VISION_ENDPOINT = VELMORA_AI_API_URL && `${VELMORA_AI_API_URL}/ai/food-calorie-estimate`;
export const OPENAI_FOOD_LOOKUP_ENDPOINT = VELMORA_AI_API_URL && `${VELMORA_AI_API_URL}/photos/predict`;
export const GOOGLE_MAPS_DIRECTIONS_API_KEY = APP_CONFIG.maps.directionsApiKey;
export const GOOGLE_MAPS_DIRECTIONS_ENDPOINT = APP_CONFIG.maps.directionsEndpoint;

export const hasConfiguredApiUrl = () => API_URL !== '';
