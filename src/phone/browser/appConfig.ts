import { withTimeout } from '../../shared/async.ts';
import type { AppConstants, VelmoraAppConfig } from '../contract.ts';
import { fetchFile } from '../fetchFile.ts';
import { untilFetched } from '../untilFetched.ts';
import { readSetting, writeSetting } from './localSettings.ts';

interface AppConfig extends AppConstants {
  pushPublicKey?: string;
}
const FILE = '/app-config.json';
const FIRST_START_WAIT_MS = 2000;

/** Takes over the values that the file may hold, and nothing else. */
function check(reply: unknown): AppConfig {
  if (typeof reply !== 'object' || reply === null) throw new TypeError('The configuration is not a record.');
  const values = reply as Record<string, unknown>;
  const text = (name: keyof AppConfig) => {
    const value = values[name];
    return typeof value === 'string' && value.trim() ? value.trim() : undefined;
  };
  const flag = (name: keyof AppConfig) => {
    const value = values[name];
    return typeof value === 'boolean' ? value : undefined;
  };
  const company = Object.entries(values.company ?? {}).filter((entry) => typeof entry[1] === 'string');
  return {
    apiUrl: text('apiUrl'),
    aiApiUrl: text('aiApiUrl'),
    pushPublicKey: text('pushPublicKey'),
    googleWebClientId: text('googleWebClientId'),
    supportEmail: text('supportEmail'),
    storeListingUrl: text('storeListingUrl'),
    company: Object.fromEntries(company) as Record<string, string>,
    hasAi: flag('hasAi'),
    hasRoutes: flag('hasRoutes'),
    hasDonations: flag('hasDonations'),
  };
}

function readLast(): AppConfig | undefined {
  try {
    const kept = readSetting('app-config');
    return kept ? check(JSON.parse(kept)) : undefined;
  } catch {
    return undefined;
  }
}

let config: AppConfig | undefined;

export const appConfig = (): AppConfig => {
  config ??= readLast();
  return config ?? {};
};

async function fetchConfig(): Promise<void> {
  const fresh = check(await (await fetchFile(FILE)).json());
  writeSetting('app-config', JSON.stringify(fresh));
  config ??= fresh;
}

/**
 * The last reply serves at once; the new one is kept for the next start. Only the very first start waits for it, and
 * calls `onLate` if that took too long.
 */
export async function loadAppConfig(onLate: () => void): Promise<void> {
  const asked = new Promise((resolve) => setTimeout(resolve)) // the first screen goes first
    .then(() => untilFetched(fetchConfig))
    .catch((error) => console.warn('[AppConfig] The last configuration stays:', error));
  config ??= readLast();
  if (config) return;
  await withTimeout(asked, FIRST_START_WAIT_MS, null);
  if (!config) void asked.then(onLate);
}

export const appConstants: VelmoraAppConfig = {
  getConstantsMap() {
    const origin = globalThis.location?.origin; // a caller without `aiApiUrl` takes the default, not `apiUrl`
    const { pushPublicKey, ...constants } = appConfig();
    return { ...constants, apiUrl: constants.apiUrl ?? origin, aiApiUrl: constants.aiApiUrl ?? origin };
  },
};
