/** What every catalogue keeps to, so that no language shows a gap, a broken placeholder or a lost number. */

export type Tree = { [name: string]: string | Tree };
export type KeyNote = {
  /** For the translator: where the text stands and what it says. */
  meaning?: string;
  /** The English wording is settled. */
  fixed?: true;
  /** No catalogue but the English one holds the key; the other languages have it in their supplement. */
  englishOnly?: true;
  alsoIn?: string[];
  /** Languages other than Turkish translate this text instead of the English one. */
  translateFrom?: string;
};
export type Notes = Record<string, KeyNote>;
export type Catalogue = {
  code: string;
  tree: Tree;
  /** Path -> text: the English-only keys, and each text that rightly reads as in English (a brand, a loanword). */
  supplement: Record<string, string>;
};
export type Fault = { path: string; reason: string };

/** Where a text stands. Names are joined with "/", because some names hold a dot: `profileScreen/friendStatus.active`. */
type Place = string;

export const pathOf = (place: Place) => place.replaceAll('/', '.');

export const leavesOf = (tree: Tree, above = ''): [Place, string][] =>
  Object.entries(tree).flatMap(([name, member]): [Place, string][] =>
    isTree(member) ? leavesOf(member, `${above}${name}/`) : [[above + name, member]],
  );

/** An empty group counts as a leaf, and so as a fault. */
const isTree = (member: unknown): member is Tree =>
  typeof member === 'object' && member !== null && !Array.isArray(member) && Object.keys(member).length > 0;

/** English and Turkish hold a dotted name once; the others hold it in English and, in a group, translated. */
const holdsTwins = (code: string) => code !== 'en' && code !== 'tr';

export const inCatalogue = (note: KeyNote | undefined, code: string) =>
  code === 'en' || !note?.englishOnly || Boolean(note.alsoIn?.includes(code));

/** The text that a language translates. */
export const sourceOf = (english: string, note: KeyNote | undefined, code: string) =>
  code === 'en' || code === 'tr' ? english : (note?.translateFrom ?? english);

/** Every place that a language's catalogue holds, in order, and whether it is a translation or repeats the English. */
export function placesOf(english: Tree, notes: Notes, code: string): Map<Place, 'translated' | 'english'> {
  const places = new Map<Place, 'translated' | 'english'>();
  const twins: Place[] = [];
  for (const [place] of leavesOf(english)) {
    if (!inCatalogue(notes[pathOf(place)], code)) continue;
    const twin = holdsTwins(code) && place.includes('.');
    if (twin) twins.push(place.replaceAll('.', '/'));
    places.set(place, twin ? 'english' : 'translated');
  }
  for (const place of twins) places.set(place, 'translated');
  return places;
}

/** Words that no language translates. */
export const sharedWords =
  /(?<![\p{L}\d])(?:Velmora|VIE|BMI|REM|kcal|kg|g|km|cm|mm|ml|mg|ms|dB|bpm|BPM|KM|Instagram|Facebook|TikTok|WhatsApp|X|Google|Maps|Fit|Directions|Health|Connect|Apple|Samsung|Augmentin|PDF|OCR|QR|AI|SMTP|HTTP|SMS|GPS|ID|OK|HH|MM|YYYY|DD)(?![\p{L}\d])/gu;
const placeholders = /\{\{\w+\}\}|\{\w+\}/g;
const wordsOf = (text: string) => text.replace(placeholders, ' ').replace(sharedWords, ' ');

/** Texts that the app compares or takes apart: a translation must repeat them. */
const comparedText = (path: string, code: string) =>
  ({
    'common.appName': 'Velmora',
    'adminDashboard.push.defaultTitle': code === 'tr' ? 'Velmora Motivasyon' : 'Velmora Motivation',
    'profileDetail.storySharedAction': '{{title}} baslikli basari hikayesini paylasti',
  })[path];

/** A text of names, units and signs only, or one that the app compares, may read as in English in every language. */
export const isShared = (code: string, path: string, text: string) =>
  !/\p{L}/u.test(wordsOf(text)) || comparedText(path, code) === text;

const scripts: Record<string, RegExp> = {
  ar: /\p{Script=Arabic}/gu,
  bn: /\p{Script=Bengali}/gu,
  el: /\p{Script=Greek}/gu,
  fa: /\p{Script=Arabic}/gu,
  hi: /\p{Script=Devanagari}/gu,
  ja: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]/gu,
  ko: /\p{Script=Hangul}/gu,
  ru: /\p{Script=Cyrillic}/gu,
  th: /\p{Script=Thai}/gu,
  uk: /\p{Script=Cyrillic}/gu,
  zh: /\p{Script=Han}/gu,
};
const latin = /\p{Script=Latin}/gu;

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;
const sorted = (text: string, pattern: RegExp) => [...(text.match(pattern) ?? [])].sort().join(' ');

const emojiAndBullets = /\p{Extended_Pictographic}\ufe0f?(?:\u200d\p{Extended_Pictographic}\ufe0f?)*|\p{So}|[•·]/gu;
const inOrder = (text: string) => (text.match(emojiAndBullets) ?? []).join(' ');

/** The numbers of a text: "10,000" and "10.000" are one number, and an evening hour may be written in 24 hours. */
const numbersOf = (text: string) =>
  text
    .replace(placeholders, ' ')
    .replace(/\d+:\d\d PM/g, ' ')
    .replace(/(?<=\d)[.,'’ \u00a0\u202f](?=\d{3}(?!\d))/g, '')
    .match(/\d+/g) ?? [];

function lostNumbers(code: string, source: string, text: string) {
  const left: string[] = [...numbersOf(text)];
  return numbersOf(source).filter((number) => {
    const at = left.indexOf(number);
    if (at >= 0) left.splice(at, 1);
    return at < 0 && number !== '1' && !(number === '2' && code === 'ar'); // one may be a word, in Arabic two as well
  });
}

const spoken = /^voice\.(?!medication\.(?:channel|permission))|^fallDetection\.pendingVerificationVoice$/;
const interval = /^\{0\} [^|]+\|\{1\} [^|]+\|\[2,\*\] [^|]+$/;
/** Turkish typed without its own letters, as much of the app's stored data is. */
const bareTurkish =
  /(?<!\p{L})(?:icin|degil|[Gg]un|[Gg]unluk|[Bb]ugun|[Ss]aglik|[Ss]aglikli|adim|[Yy]uruyus|ogun|olcum|kapali|acik|[Dd]usme|[Ll]utfen|basarisiz|arkadas|arkadaslar|kullanici)(?!\p{L})/u;

/** What is wrong with one text; `source` is the text it translates. */
export function faultsOfText(code: string, path: string, source: string, text: unknown): string[] {
  if (typeof text !== 'string' || text.trim() === '') return ['is no text'];
  const compared = comparedText(path, code);
  if (compared) return text === compared ? [] : [`must read "${compared}", the app compares it`];

  const faults: string[] = [];
  const must = (holds: boolean, reason: string) => holds || faults.push(reason);

  must(sorted(text, placeholders) === sorted(source, placeholders), `needs the placeholders of "${source}"`);
  if (path === 'order') must(interval.test(text), 'needs its three forms: {0} ...|{1} ...|[2,*] ...');
  else must(!/[{}|]/.test(text.replace(placeholders, '')), 'has a stray brace or bar');

  must(text.length <= 360, 'is longer than 360 characters');
  must(!/[\n\r\t]/.test(text), 'holds a line break or a tab');
  must(!/https?:|www\./i.test(text), 'holds a web address');
  must(!/<\/?\w[^>]*>|&\w+;|\$t\(/.test(text), 'holds markup');
  const mayBeginBlank = path === 'profileScreen.hourShort' && !holdsTwins(code);
  must(text.trim() === (mayBeginBlank ? text.slice(1) : text), 'begins or ends with a blank');
  if (path === 'emergencyMessage.userFallback') must(text.length <= 24, 'is cut at 24 characters in the message');

  must(!source.includes('Velmora') || text.includes('Velmora'), 'must name Velmora in Latin letters');
  must(inOrder(text) === inOrder(source), 'needs the same emoji and bullets in the same order');
  must(count(text, /\+/g) === count(source, /\+/g), 'needs as many plus signs');
  must(!/[^\P{Nd}0-9]/u.test(text), 'has digits other than 0 to 9');
  const lost = lostNumbers(code, source, text);
  must(lost.length === 0, `lacks the number ${lost.join(', ')}`);

  const letters = wordsOf(text);
  const own = count(letters, scripts[code] ?? latin);
  must(own * 2 >= count(letters, /\p{L}/gu), 'is not in the script of its language');
  if (spoken.test(path)) must(!/[%•+/&=#()]/.test(text), 'is spoken: no signs');
  // One letter outside the SMS alphabet would split the emergency message into several.
  const isSms = /^app\.safety\.message\./.test(path);
  if (code === 'tr' && !isSms) must(!bareTurkish.test(text), 'lacks Turkish letters');
  if (code === 'fr') {
    must(
      !/(?:^|[^\u00a0])(?:[!?;»]|:(?= |$))|«(?!\u00a0)/.test(text),
      'needs a no-break space before : ; ! ? » and after «',
    );
    must(
      !/[\d}] (?:kcal|kg|km|cm|ml|mg|g|dB|bpm|min|ms|s|h|%)(?!\p{L})/u.test(text),
      'needs a no-break space before a unit',
    );
  }
  return faults;
}

/** The keys that the engine's own table holds for every language. */
const overridden = /^sleepAnalysis\.(?:loadingMessage|latestSleep\w*)$/;

/** All that is wrong with a language's catalogue and supplement. */
export function faultsOf(catalogue: Catalogue, english: Tree, notes: Notes): Fault[] {
  const englishTexts = new Map(leavesOf(english).map(([place, text]) => [pathOf(place), text]));
  return [
    ...faultsOfTree(catalogue, english, englishTexts, notes),
    ...(catalogue.code === 'en'
      ? unmatchedNotes(englishTexts, notes)
      : faultsOfSupplement(catalogue, english, englishTexts, notes)),
  ];
}

function faultsOfTree({ code, tree }: Catalogue, english: Tree, englishTexts: Map<string, string>, notes: Notes) {
  const places = placesOf(english, notes, code);
  const held = new Map(leavesOf(tree));
  const faults = [...held].flatMap(([place, text]): Fault[] => {
    const path = pathOf(place);
    const source = sourceOf(englishTexts.get(path) ?? '', notes[path], code);
    if (overridden.test(path)) return [{ path, reason: "stands in the engine's own table" }];
    if (!places.has(place)) return [{ path: place, reason: 'is no key of this catalogue' }];
    if (places.get(place) === 'english')
      return text === source ? [] : [{ path: place, reason: `must read "${source}"` }];
    return faultsOfText(code, path, source, text).map((reason) => ({ path, reason }));
  });
  for (const place of places.keys()) {
    if (!held.has(place)) faults.push({ path: place, reason: 'is missing' });
  }
  return faults;
}

/** The supplement holds what the catalogue leaves in English, so that no text is ever sent out to be translated. */
function faultsOfSupplement(
  { code, tree, supplement }: Catalogue,
  english: Tree,
  englishTexts: Map<string, string>,
  notes: Notes,
) {
  const places = placesOf(english, notes, code);
  const translated = new Map(
    leavesOf(tree).flatMap(([place, text]) => (places.get(place) === 'translated' ? [[pathOf(place), text]] : [])),
  );
  const faults = Object.entries(supplement).flatMap(([path, text]): Fault[] => {
    const source = englishTexts.get(path);
    if (source === undefined) return [{ path, reason: 'is in the supplement, but no key' }];
    if ((translated.get(path) ?? text) !== text) return [{ path, reason: 'differs in the supplement' }];
    return faultsOfText(code, path, sourceOf(source, notes[path], code), text).map((reason) => ({ path, reason }));
  });
  for (const [path, source] of englishTexts) {
    if (path in supplement) continue;
    const text = translated.get(path);
    if (text === source)
      faults.push({ path, reason: `reads as in English; if that is right, repeat it in ${code}.extra.json` });
    else if (!inCatalogue(notes[path], code)) faults.push({ path, reason: `is missing in ${code}.extra.json` });
  }
  return faults;
}

function unmatchedNotes(englishTexts: Map<string, string>, notes: Notes): Fault[] {
  const unknown = [...englishTexts.keys()].filter((path) => !notes[path]);
  const unexplained = [...englishTexts.keys()].filter(
    (path) => path.startsWith('app.') && notes[path] && !notes[path].meaning,
  );
  const missing = Object.keys(notes).filter((path) => !englishTexts.has(path));
  return [
    ...unknown.map((path) => ({ path, reason: 'is missing in keys.json' })),
    ...unexplained.map((path) => ({ path, reason: 'needs its meaning in keys.json' })),
    ...missing.map((path) => ({ path, reason: 'is missing' })),
  ];
}
