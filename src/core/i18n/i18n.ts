import firstEnglish from 'virtual:first-texts';
import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { readOptionalJSON, writeJSON } from '../store/json.ts';
import { fallbackPlaceholders } from './fallbackPlaceholders.ts';
import { getSafeLanguage } from './languages.ts';

export { SUPPORTED_LANGUAGES, type SupportedLanguage } from './languages.ts';

export const LANGUAGE_SWITCH_EVENT = 've_language_switch';
declare module '../../phone/contract.ts' {
  interface AppEvents {
    ve_language_switch: LanguageSwitch | undefined;
  }
}
export interface LanguageSwitch {
  switching: boolean;
  language: string;
}

export interface TranslationCatalogue {
  [name: string]: string | TranslationCatalogue;
}

type Catalogue = { default: TranslationCatalogue };

/** Each catalogue is a chunk of its own that is cached at its first use. A language without one yet shows English. */
const catalogues = import.meta.glob<Catalogue>('../../locales/??.json');
/** Texts of the keys that only the English catalogue carries, by their whole path. */
const supplements = import.meta.glob<{ default: Record<string, string> }>('../../locales/??.extra.json');

const NAMESPACE = 'translation';

/** The one translation instance. Screens read it through `useTranslation`, services call it. */
export const i18n = i18next;

i18n.use(fallbackPlaceholders).use(initReactI18next);
void i18n.init({
  lng: 'en',
  fallbackLng: 'en',
  resources: { en: { [NAMESPACE]: firstEnglish } },
  initAsync: false,
  interpolation: { escapeValue: false },
  missingInterpolationHandler: (_text: string, written: RegExpExecArray) => written[0],
  postProcess: [fallbackPlaceholders.name],
  react: { bindI18nStore: 'added', useSuspense: false },
  parseMissingKeyHandler: (key: string, defaultText?: string) => {
    if (defaultText === undefined) console.error(`[Texts] there is no text for "${key}"`);
    return defaultText ?? key;
  },
});

// Whatever reads the page aloud or breaks its words has to know the language.
i18n.on('languageChanged', (code) => globalThis.document?.documentElement.setAttribute('lang', code));

type LanguageFiles = [catalogue?: TranslationCatalogue, supplement?: Record<string, string>];

/**
 * A copy of the files stays in the store. The service worker misses a language chosen before it was installed, and
 * after an update it does not have the new files until the phone is online.
 */
async function loadLanguageFiles(code: string): Promise<LanguageFiles> {
  const copyKey = `ve_catalogue:${code}`;
  try {
    const [catalogue, supplement] = await Promise.all([
      catalogues[`../../locales/${code}.json`]?.(),
      supplements[`../../locales/${code}.extra.json`]?.(),
    ]);
    const files: LanguageFiles = [catalogue?.default, supplement?.default];
    if (code !== 'en' && catalogue) void logErrors('[Texts] no offline copy:', writeJSON(copyKey, files));
    return files;
  } catch (error) {
    const copy = await readOptionalJSON<LanguageFiles>(copyKey);
    if (!copy) throw error;
    return copy;
  }
}

/** Rebuilds a language's texts: its catalogue, the supplement over it, the overrides over both. */
export async function resetLanguageBundle(code: string): Promise<void> {
  const [[catalogue, supplement], { translationOverrides }] = await Promise.all([
    loadLanguageFiles(code),
    import('./overrides.ts'),
  ]);
  if (i18n.hasResourceBundle(code, NAMESPACE)) i18n.removeResourceBundle(code, NAMESPACE);
  i18n.addResourceBundle(code, NAMESPACE, catalogue ?? {}, true, true);
  if (supplement) i18n.addResources(code, NAMESPACE, supplement);
  i18n.addResourceBundle(code, NAMESPACE, translationOverrides[code] ?? {}, true, true);
}

let allEnglish: Promise<void> | undefined;
let activeLanguage: Promise<unknown> = Promise.resolve();

/** Resolves when the switch to the active language has ended. */
export const languageReady = () => activeLanguage;

/**
 * Resolves when all texts of the active language are there. The app starts with the English ones of the first and the
 * home screen alone; every other screen waits for the rest.
 */
export function textsReady(): Promise<unknown> {
  allEnglish ??= resetLanguageBundle('en').catch((error) => {
    allEnglish = undefined;
    throw error;
  });
  return Promise.all([allEnglish, activeLanguage]);
}

/** What the catalogues lack is translated on the web while the app goes on. */
async function fillGaps(language: string): Promise<void> {
  const [{ ensureGoogleTranslatedCoverage }, english, supplement] = await Promise.all([
    import('./translationFill.ts'),
    catalogues['../../locales/en.json']?.(),
    supplements[`../../locales/${language}.extra.json`]?.(),
  ]);
  await ensureGoogleTranslatedCoverage({
    i18n,
    language,
    english: english?.default ?? {},
    current: i18n.getResourceBundle(language, NAMESPACE),
    known: supplement?.default,
  });
}

const emitLanguageSwitch = (payload: LanguageSwitch) => phone.events.emit(LANGUAGE_SWITCH_EVENT, payload);

let latestSwitch = 0;

async function syncLanguage(language: string): Promise<void> {
  latestSwitch += 1;
  const mine = latestSwitch;
  emitLanguageSwitch({ switching: true, language });
  try {
    await resetLanguageBundle(language);
    if (mine !== latestSwitch) return; // the user has chosen another one meanwhile
    if (i18n.language === language) i18n.emit('languageChanged', language);
    else await i18n.changeLanguage(language);
  } finally {
    emitLanguageSwitch({ switching: false, language });
  }
  if (language !== 'en') fillGaps(language).catch((error) => console.warn('[Texts] not filled:', error));
}

/** The language that the app is in or on the way to. */
let target = 'en';

function switchTo(code: string): Promise<void> {
  target = code;
  const done = syncLanguage(code);
  activeLanguage = done.catch(() => {
    if (target === code) target = i18n.language;
  });
  return done;
}

/** Remembers the language as chosen by hand and switches to it. */
export async function applyLanguage(code: string): Promise<void> {
  const language = getSafeLanguage(code);
  await phone.store.setMany([
    ['appLang', language],
    ['manualLanguageSelection', 'true'],
  ]);
  if (language === target) await activeLanguage;
  else await switchTo(language);
}
export { applyLanguage as changeLanguage };

/** At the start of the app: the language chosen by hand, else English, whatever the phone's own language is. */
export async function restoreLanguage(): Promise<void> {
  if (phone.store.isNew?.()) return;
  const [language, byHand] = await phone.store
    .getMany(['appLang', 'manualLanguageSelection'])
    .catch(() => [null, null]);
  const chosen = getSafeLanguage(byHand === 'true' ? language : null);
  if (chosen !== 'en') await switchTo(chosen);
}
