import type { i18n as I18n } from 'i18next';
import { request } from '../clients/request.ts';
import { readJSON, updateJSON } from '../store/json.ts';
import type { TranslationCatalogue } from './languageFiles.ts';

/** Texts by their whole dotted key. */
type Texts = Record<string, string>;

interface Coverage {
  i18n: I18n;
  language: string;
  /** The texts that are to be there, in English. */
  english: TranslationCatalogue;
  /** What the language has of them. */
  current?: TranslationCatalogue;
  /** Translations that are known for certain, those that read as in English among them. */
  known?: Texts;
}

const MOST_TEXTS = 1600;
const AT_ONCE = 6;
/** So many are stored and shown together: a run takes minutes, and the app may be closed before its end. */
const BATCH_SIZE = 60;
const LONGEST = 360;

/** What people look at most is translated first. */
const PRIORITY_PREFIXES = [
  'profileHub.',
  'profileDetail.',
  'common.',
  'home.',
  'membership.',
  'profile.',
  'profileScreen.',
  'settings.',
  'account.',
  'share.',
  'world.',
  'body.',
  'sleepAnalysis.',
  'waterAnim.',
  'register.',
  'plans.features.',
];
const rankOf = (key: string) => {
  const rank = PRIORITY_PREFIXES.findIndex((prefix) => key.startsWith(prefix));
  return rank < 0 ? PRIORITY_PREFIXES.length : rank;
};

function flattenTree(tree: TranslationCatalogue, above = '', into = new Map<string, string>()) {
  for (const [name, member] of Object.entries(tree)) {
    if (typeof member === 'string') into.set(above + name, member);
    else if (member && !Array.isArray(member)) flattenTree(member, `${above}${name}.`, into);
  }
  return into;
}

/** Whether a text is still to be translated: it has words, and the language shows none or the English ones. */
export const shouldTranslate = (english: string, current = ''): boolean =>
  (current === english || current.trim() === '') &&
  english.length <= LONGEST &&
  /[a-z]/i.test(english) &&
  !/https?:\/\/|^\{0\}|\|\[\d/i.test(english);

const running = new Map<string, Promise<void>>();

/**
 * Translates the texts that a language lacks on the web, stores them on the phone and shows them. It ends early without
 * a network or a translation service; the next run asks for the rest.
 */
export async function ensureGoogleTranslatedCoverage(coverage: Coverage): Promise<void> {
  const { language } = coverage;
  if (!language || language === 'en') return;
  const run = running.get(language) ?? fill(coverage).finally(() => running.delete(language));
  running.set(language, run);
  await run;
}

async function fill({ i18n, language, english, current = {}, known = {} }: Coverage): Promise<void> {
  const storedUnder = `googleTranslateFallback:v3:${language}` as const;
  const held = flattenTree(current); // before the await, to keep each task short while the app starts
  const cached = { ...(await readJSON<Texts>(storedUnder, {})), ...known };
  const gaps = [...flattenTree(english)].filter(([key, text]) => shouldTranslate(text, held.get(key)));

  const patch: Texts = {};
  const show = (texts: Texts) => {
    Object.assign(patch, texts);
    // All of them: a switch to the same language has rebuilt its texts meanwhile.
    if (Object.keys(patch).length > 0) i18n.addResources(language, 'translation', patch);
  };
  show(Object.fromEntries(gaps.flatMap(([key]) => (cached[key] ? [[key, cached[key]]] : []))));

  const { compare } = new Intl.Collator('en');
  const open = gaps
    .filter(([key]) => !cached[key])
    .sort(([a], [b]) => rankOf(a) - rankOf(b) || compare(a, b))
    .slice(0, MOST_TEXTS);
  for (let i = 0; i < open.length; i += BATCH_SIZE) {
    const { texts, isOver } = await translateMany(open.slice(i, i + BATCH_SIZE), language);
    show(texts);
    await updateJSON<Texts>(storedUnder, {}, (before) => ({ ...before, ...texts })).catch(() => {}); // asked for again
    if (isOver) return;
  }
}

/** Returns the translations. `isOver` tells that the service cannot be reached, so that the run ends. */
async function translateMany(entries: [key: string, english: string][], language: string) {
  const texts: Texts = {};
  for (let i = 0; i < entries.length; i += AT_ONCE) {
    const batch = entries.slice(i, i + AT_ONCE);
    const answers = await Promise.allSettled(batch.map(([, english]) => translateText(english, language)));
    for (const [n, answer] of answers.entries()) {
      if (answer.status === 'fulfilled' && answer.value) texts[batch[n]?.[0] as string] = answer.value;
    }
    if (answers.every(({ status }) => status === 'rejected')) return { texts, isOver: true };
  }
  return { texts, isOver: false };
}

const PLACEHOLDER = /\{\{[^}]+\}\}/g;
const ANY_PLACEHOLDER = /\{\{[^}]+\}\}|\{\s*\w+\s*\}|\(\(\s*\w+\s*\)\)/g;

/** Rejects when the service gives no answer. Undefined for an answer that cannot be used. */
async function translateText(english: string, language: string): Promise<string | undefined> {
  const placeholders = english.match(PLACEHOLDER) ?? [];
  let n = 0;
  const protectedText = english.replace(PLACEHOLDER, () => `__VE_VAR_${n++}__`).replaceAll('\n', ' ');
  const { ok, status, data } = await request(
    `/translate_a/single?client=gtx&sl=en&tl=${language}&dt=t&q=${encodeURIComponent(protectedText)}`,
    { withoutSession: true },
  );
  if (!ok || !Array.isArray(data)) throw new Error(`translate_failed_${status}`);
  const text = [data[0]]
    .flat()
    .map((segment) => (Array.isArray(segment) && segment[0]) || '')
    .join('')
    .trim()
    .replace(/__VE_VAR_(\d+)__/g, (token, place) => placeholders[place] ?? token);
  // A translation that has lost a placeholder would lack its value, or show its name.
  return (english.match(ANY_PLACEHOLDER) ?? []).every((one) => text.includes(one)) ? text : undefined;
}
