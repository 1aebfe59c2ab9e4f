import { HAS_FORM, readName, UNFINISHED } from './medicineName.ts';
import { readPhrases } from './phrases.ts';
import { slug } from './words.ts';

/** Below a name without a form, these are another dose, the next entry of a list, or a medicine without a name. */
const NO_END = /^(?:[(+/ ]*\d[\d.,]* ?(?:m?c?g|iu)\b|\d+[.)-]|(?:goz|kulak|burun|nazal)\b)/;
/** Below a name with its form, "Krem" may be a medicine too. None begins like "30 adet", "salımlı tablet" and "için toz". */
const SURE_END = /^(?:[(, ]*(?:\d{3} ml|\d+ ?(?!damla|ml|olcek)[a-z])|sal[a-z]*m|coz|susp|(?:.* )?(?:icin|iceren)\b)/;
/** No name says two of these, so one of the two names was not read. What is swallowed is one form. */
const FORMS =
  / (?:film|f?tb|tab|kap|draje|salimli|eferv|sase|(inhaler|damla|sprey|krem|merhem|jel|surup|ampul|fitil|losyon|gargara|pastil|ovul))/g;
/** A shorter line had room for the next word. */
const MIN_FULL_LINE = 18;
/** No name is longer, and without a limit a page without line ends would be read again for each line. */
const MAX_NAME = 200;

/** Whether the official name of the line above goes on here: "FILM KAPLI TABLET (14" and "TABLET)". */
function endsName(above: string, line: string): boolean {
  const joined = `${above} ${line}`;
  if (above.length < MIN_FULL_LINE || joined.length > MAX_NAME || !readName(above)) return false;
  const { rest } = readName(joined) ?? {};
  if (rest === undefined || rest.length >= slug(line).length) return false;
  if (new Set([...slug(joined).matchAll(FORMS)].map(([, form]) => form)).size > 1) return false;
  if (readName(line.slice(line.length - rest.length).trim())) return false;
  if (UNFINISHED.test(slug(above))) return true;
  return (
    /^\W*\d*\W*$/.test(rest) && (HAS_FORM.test(slug(above)) ? SURE_END.test(slug(line)) : !NO_END.test(slug(line)))
  );
}

/** Whether directions go on here: "Günde 2 x" and "1", "gün" and "aşırı". */
function endsDirections(above: string, line: string): boolean {
  const [start] = /\bgun(?:de(?: \d(?: x)?)?)?$/.exec(slug(above)) ?? [];
  return start !== undefined && readPhrases(slug(`${start} ${line}`)) !== undefined;
}

/** Joins the lines of names and directions that wrap on a narrow screen or sticker. */
export function joinWrappedLines(lines: string[]): string[] {
  const joined: string[] = [];
  for (const line of lines) {
    const above = joined.at(-1) ?? '';
    if (endsName(above, line) || endsDirections(above, line)) joined[joined.length - 1] = `${above} ${line}`;
    else joined.push(line);
  }
  return joined;
}
