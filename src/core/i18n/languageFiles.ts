import { logErrors } from '../../shared/async.ts';
import { readOptionalJSON, writeJSON } from '../store/json.ts';

export { translationOverrides } from './overrides.ts';

export interface TranslationCatalogue {
  [name: string]: string | TranslationCatalogue;
}

type Catalogue = { default: TranslationCatalogue };

/** Each catalogue is a chunk of its own that is cached at its first use. */
const catalogues = import.meta.glob<Catalogue>('../../locales/??.json');
/** Texts of the keys that only the English catalogue carries, by their whole path. */
const supplements = import.meta.glob<{ default: Record<string, string> }>('../../locales/??.extra.json');

type LanguageFiles = [catalogue?: TranslationCatalogue, supplement?: Record<string, string>];

/**
 * A copy of the files stays in the store. The service worker misses a language chosen before it was installed, and
 * after an update it does not have the new files until the phone is online.
 */
export async function loadLanguageFiles(code: string): Promise<LanguageFiles> {
  const copyKey = `ve_catalogue:${code}` as const;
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
