import firstEnglish from 'virtual:first-texts';
import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import { needsNewVersion, phone, untilFetched } from '../../phone/index.ts';
import { fallbackPlaceholders, withoutInterpolation } from './fallbackPlaceholders.ts';
import { isolateFigures } from './isolateFigures.ts';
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

const NAMESPACE = 'translation';

/** The one translation instance. Screens read it through `useTranslation`, services call it. */
export const i18n = i18next;

i18n.use(withoutInterpolation).use(fallbackPlaceholders).use(isolateFigures).use(initReactI18next);
void i18n.init({
  lng: 'en',
  fallbackLng: 'en',
  resources: { en: { [NAMESPACE]: firstEnglish } },
  initAsync: false,
  postProcess: [fallbackPlaceholders.name, isolateFigures.name],
  react: { bindI18nStore: 'added', useSuspense: false },
  parseMissingKeyHandler: (key: string, defaultText?: string) => {
    if (defaultText === undefined) console.error(`[Texts] there is no text for "${key}"`);
    return defaultText ?? key;
  },
});

// Whatever reads the page aloud or breaks its words has to know the language.
i18n.on('languageChanged', (code) => globalThis.document?.documentElement.setAttribute('lang', code));

/** Rebuilds a language's texts: its catalogue, the supplement over it, the overrides over both. */
export async function resetLanguageBundle(code: string): Promise<void> {
  const { loadLanguageFiles, translationOverrides } = await import('./languageFiles.ts');
  const [catalogue, supplement] = await loadLanguageFiles(code);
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
export const textsReady = () => untilFetched(fetchTexts);

/** For a screen, which says so when they cannot be fetched. */
export function fetchTexts(): Promise<unknown> {
  allEnglish ??= resetLanguageBundle('en').catch((error) => {
    allEnglish = undefined;
    throw error;
  });
  return Promise.all([allEnglish, activeLanguage]);
}

/** What the catalogues lack is translated on the web while the app goes on. */
async function fillGaps(language: string): Promise<void> {
  const [{ ensureGoogleTranslatedCoverage }, { loadLanguageFiles }] = await Promise.all([
    import('./translationFill.ts'),
    import('./languageFiles.ts'),
  ]);
  const [[english], [, known]] = await Promise.all([loadLanguageFiles('en'), loadLanguageFiles(language)]);
  await ensureGoogleTranslatedCoverage({
    i18n,
    language,
    english: english ?? {},
    current: i18n.getResourceBundle(language, NAMESPACE),
    known,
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

export const rememberLanguage = (language: string) =>
  phone.store.setMany([
    ['appLang', language],
    ['manualLanguageSelection', 'true'],
  ]);

/** Remembers the language as chosen by hand and switches to it. When it cannot be loaded, the present one stays. */
export async function applyLanguage(code: string): Promise<void> {
  const language = getSafeLanguage(code);
  await rememberLanguage(language);
  try {
    await (language === target ? activeLanguage : switchTo(language));
  } catch (error) {
    await rememberLanguage(target);
    throw error;
  }
}

/** For a tap on a language: tells the user when it is not on the phone and cannot be fetched. */
export const changeLanguage = (code: string): Promise<void> =>
  applyLanguage(code).catch((error) => {
    console.warn('[Language] not switched:', error);
    if (error?.name === 'QuotaExceededError') return; // a full phone has a dialog of its own
    if (needsNewVersion(error, { language: getSafeLanguage(code) })) return;
    return phone.dialogs.alert(i18n.t('app.languageSwitch.failedTitle'), i18n.t('app.languageSwitch.failedBody'));
  });

/** At the start of the app: the language chosen by hand, else English, whatever the phone's own language is. */
export async function restoreLanguage(): Promise<void> {
  if (phone.store.isNew?.()) return;
  const [language, byHand] = await phone.store
    .getMany(['appLang', 'manualLanguageSelection'])
    .catch(() => [null, null]);
  const chosen = getSafeLanguage(byHand === 'true' ? language : null);
  if (chosen !== 'en') await switchTo(chosen);
}
