export interface SupportedLanguage {
  /** ISO 639-1, lower case. */
  code: string;
  /** The language's name in English. */
  label: string;
  /** The language's own name, in its own letters. */
  nativeLabel: string;
}

const table: [code: string, label: string, nativeLabel: string][] = [
  ['tr', 'Turkish', 'Türkçe'],
  ['en', 'English', 'English'],
  ['de', 'German', 'Deutsch'],
  ['fr', 'French', 'Français'],
  ['es', 'Spanish', 'Español'],
  ['it', 'Italian', 'Italiano'],
  ['pt', 'Portuguese', 'Português'],
  ['nl', 'Dutch', 'Nederlands'],
  ['da', 'Danish', 'Dansk'],
  ['no', 'Norwegian', 'Norsk'],
  ['sv', 'Swedish', 'Svenska'],
  ['fi', 'Finnish', 'Suomi'],
  ['pl', 'Polish', 'Polski'],
  ['cs', 'Czech', 'Čeština'],
  ['ro', 'Romanian', 'Română'],
  ['hu', 'Hungarian', 'Magyar'],
  ['el', 'Greek', 'Ελληνικά'],
  ['ru', 'Russian', 'Русский'],
  ['uk', 'Ukrainian', 'Українська'],
  ['ar', 'Arabic', 'العربية'],
  ['fa', 'Persian', 'فارسی'],
  ['hi', 'Hindi', 'हिन्दी'],
  ['bn', 'Bengali', 'বাংলা'],
  ['th', 'Thai', 'ไทย'],
  ['vi', 'Vietnamese', 'Tiếng Việt'],
  ['id', 'Indonesian', 'Bahasa Indonesia'],
  ['ms', 'Malay', 'Bahasa Melayu'],
  ['zh', 'Chinese', '中文'],
  ['ja', 'Japanese', '日本語'],
  ['ko', 'Korean', '한국어'],
];

/** The interface languages, in the order in which every list shows them. */
export const SUPPORTED_LANGUAGES: readonly SupportedLanguage[] = table.map(([code, label, nativeLabel]) => ({
  code,
  label,
  nativeLabel,
}));

/** The code itself when the app speaks it, else English. */
export const getSafeLanguage = (code: string | null | undefined): string =>
  SUPPORTED_LANGUAGES.some((language) => language.code === code) ? (code as string) : 'en';

/** Languages whose flag is not that of the country with the same two letters. */
const FLAGS: Record<string, string> = {
  en: 'GB',
  da: 'DK',
  sv: 'SE',
  cs: 'CZ',
  el: 'GR',
  uk: 'UA',
  ar: 'SA',
  fa: 'IR',
  hi: 'IN',
  bn: 'BD',
  vi: 'VN',
  ms: 'MY',
  zh: 'CN',
  ja: 'JP',
  ko: 'KR',
};

/** The country whose flag stands for a language; the British one for a code that the app does not speak. */
export function getLanguageFlagCode(code: string): string {
  const known = code.toLowerCase();
  if (getSafeLanguage(known) !== known) return 'GB';
  return FLAGS[known] ?? known.toUpperCase();
}
