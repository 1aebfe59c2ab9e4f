const PLAIN: Record<string, string> = { ç: 'c', ğ: 'g', ı: 'i', ö: 'o', ş: 's', ü: 'u', â: 'a', î: 'i', û: 'u' };

/** Lower case without Turkish letters. Each character keeps its index, so a match points into the original too. */
export const slug = (text: string) =>
  text
    .replaceAll('İ', 'i')
    .toLowerCase()
    .replace(/[çğıöşüâîû]/g, (letter) => PLAIN[letter] ?? letter)
    .replace(/[×*]/g, 'x')
    .replace(/[–—−]/g, '-')
    .replace(/[^\S\n]/g, ' ');

/** Any of these blank-separated patterns as a whole word of a folded text. A digit may touch it, as in "500mg" or "1gunde". */
export const anyWord = (alternatives: string) => `(?<![a-z])(?:${alternatives.trim().split(/\s+/).join('|')})(?![a-z])`;

/** Dosage forms, also with their possessive ending: "burun spreyi", "göz damlası". */
export const FORM = anyWord(`tableti? kapsulu? surup surubu ampulu? flakonu? damla(?:si)? spreyi? merhemi? kremi?
  f?tb draje suspansiyonu? jeli? pomadi? gargara(?:si)? sase inhaler`);

export const UNIT = anyWord('mg mcg [µμ]g iu ml g gr');

/** What a single dose is counted in. */
export const PORTION = anyWord('ml g tablet tb kapsul draje damla puf olcek sase ampul');

export const WEEKDAY = anyWord(`(?:pazartesi|sali|carsamba|persembe|cuma|cumartesi|pazar)(?:l[ae]r[iu]|d[ae]n?)? pzt
  (?:mon|tues|wednes|thurs|fri|satur|sun)days?`);

/** What a medicine is taken against. Where directions name it, they are mostly for those times alone. */
export const SYMPTOM = anyWord(
  '(?:(?:siddetli|yuksek|bas|karin)\\s)?(?:agri|ates|bulanti|oksuruk|kasinti)[a-z]*(?!\\s(?:kesici|dusurucu|surubu))',
);

export const AS_NEEDED = [
  anyWord(`gerektikce oldukca gerektiginde oldugunda gerekirse gerektigi\\szaman gerek\\sduy[a-z]* ihtiyac[a-z]* luzum[a-z]*
    (?:en\\sfazla|maksimum)(?!\\s\\d+\\s?(?:gun|hafta|ay))`),
  `${SYMPTOM}\\s(?:olunca|olursa|varsa|durumunda|halinde)`,
].join('|');

/** Words of directions. A line that begins with one names no medicine, and a name ends before one. */
export const DIRECTION_WORD = [
  WEEKDAY,
  AS_NEEDED,
  anyWord(`x s(?=\\s*[:./\\d]) sig doz[a-z]{0,2} kullanim[a-z]* periyot sure(?:si)? take use once twice every
    gun gunde gunluk gunasiri hafta[a-z]* ay ayda aylik yilda saat saatte saatlik her ilk sonra sadece yalniz(?:ca)? tek ve veya
    bir iki uc dort bes alti yedi sekiz on yirmi yarim kez defa kere tane adet olcek puf
    sabah[a-z]* ogle[a-z]* aksam[a-z]* gece[a-z]* yatmadan yatarken kahvalti[a-z]* yeme[kg][a-z]* ogun[a-z]* ac tok
    bu dikkat not uyari lutfen agizdan oral haricen bol sag sol goze gozlere buruna kulaga cilde`),
  SYMPTOM,
].join('|');

const NUMBER_WORDS: Record<string, number> = {
  ...{ bir: 1, iki: 2, uc: 3, dort: 4, bes: 5, alti: 6, yedi: 7, sekiz: 8, dokuz: 9 },
  ...{ on: 10, yirmi: 20, otuz: 30, kirk: 40 },
};
const ONES = 'bir|iki|uc|dort|bes|alti|yedi|sekiz|dokuz';
const SPELLED = new RegExp(`\\b(?:(on|yirmi|otuz|kirk)(?: ?(${ONES}))?|(${ONES}))\\b`, 'g');

/** "on iki saatte bir" becomes "12 saatte 1". */
export const withDigits = (folded: string) =>
  folded.replace(SPELLED, (_, tens = '', ones = '', alone = '') =>
    String((NUMBER_WORDS[tens] ?? 0) + (NUMBER_WORDS[ones || alone] ?? 0)),
  );
