import { anyOf } from './words.ts';

/** What a phrase says. `remark` is what the medicine is for, `harmless` how to take it and what a till has printed. */
export type Kind =
  | ('count' | 'times' | 'hoursApart' | 'weekly' | 'everySecondDay' | 'days' | 'weeks' | 'range' | 'until' | 'openEnd')
  | ('sabah' | 'ogle' | 'aksam' | 'gece' | 'and' | 'clock' | 'amount' | 'side')
  | ('ac' | 'tok' | 'farketmez' | 'remark' | 'harmless');

/**
 * All that may stand in directions, by kind. A medicine gets times only where these phrases account for every word under
 * its name. So a new notation is a new phrase here, never an exception.
 *
 * They are regular expressions over folded text, the longest alternative first. A blank also stands for punctuation, or for
 * nothing. N is the phrase's number, # any other, M an amount; the other capitals stand below.
 */
const TABLE: Partial<Record<Kind | `${Kind} ${Kind}`, string>> = {
  // How often a day. All that says so has to give the same number.
  count: 'DAILY N TIMES',
  'count amount': 'DAILY (ayni saatte )?(1|tek)( UNIT)?, 1 UNIT / gun',
  'count times': `N x M( UNIT)?(/gun)?, (l )?(DAILY|1 gun(de)?)( 1)? N x M( UNIT)?`,
  hoursApart: '(her )?N saatte 1( (TIMES|UNIT))?, (her )?N saat(lik)? ar(a ile|ayla|alarla|alikla|aliklarla|a)',

  sabah: '(her )?sabah(lari|leyin)?( (kalkinca|uyaninca))?, kahvalti(da|sinda| ile|yla| sirasinda)',
  'sabah ac': 'kahvalti(dan)? (hemen |SPAN )?once(si)?',
  'sabah tok': 'kahvalti(dan)? (hemen )?sonra(si)?',
  'sabah farketmez': 'kahvaltidan once veya sonra',
  ogle: '(her )?ogle(n|nleri|leri|yin|leyin)?',
  aksam: '(her )?aks(am(lari|leyin)?)?',
  gece: `(her )?gece(leri|leyin)?, ((her )?(gece|aksam)[a-z]* )?(yatarken|(yatmadan|uyumadan|uykudan)( (hemen |SPAN )?once)?)`,
  // Between two of these. Dangling, it has lost one.
  and: '(?<=(kahvalti|sabah|ogle|aksam|gece|\\d)[a-z]* )ve(?= (sabah|ogle|aksam|gece|yat|HOUR))',
  clock: '(saat )?HOUR[.:]QUARTER( (ve )?HOUR[.:]QUARTER)*( [dt][ae])?',

  weekly: `(sadece )?WEEKLY (sadece )?(1|tek)( (TIMES|gun|doz|UNIT))?
    (1 )?WEEKLY 1 x M( UNIT)?
    1 hafta 1 x DECIMAL, 1 x DECIMAL 1 hafta
    WEEKLY 1 gun WEEKDAY, PERIOD 1 hafta, her (hafta|hf), (her )?7 gunde 1( TIMES)?`,
  everySecondDay: 'gun asiri, PERIOD 2 gun, (her )?2 gunde 1( (TIMES|UNIT|x M( UNIT)?))?',

  // In the columns of an e-prescription, "7 gün" and "2 hafta" are how often, not how long.
  days: `(x )?COURSE?(?<!x DECIMAL )(?!1 gun)N gun(?! (1 x|# x DECIMAL))( (boyunca|sureyle|sure ile|icin))?`,
  weeks: `(?<=[2-9] x M( UNIT)?\\s*[,(/]?\\s*|(gunde|her gun|saatte|sabah|aksam|gece|haftada) .*)N hafta, N hafta (boyunca|sureyle)`,
  range: 'COURSE?#-N gun( (boyunca|sureyle))?',
  until: '(tedavi )?bitis(i| tarihi)? DATE, DATE (e|a|ye|ya|tarihine) kadar',
  openEnd: '(?<!\\d\\d UNIT )(kutu |ilac |tup |sise )?(bitene|bitinceye) kadar',

  // A bare number is one only after a part of the day.
  amount: `M( s?er)? UNIT( M (ml|cc|mg)| \\d$)?, yarim, ince( 1)? tabaka( halinde)?
    (?<=(?<part>sabah|ogle|aksam|gece|yat)[^\\d\\n]*)(M|\\d\\d)(?! (x|gun|hafta|ay|yil|TIMES|saat|\\k<part>))`,

  ac: '(ac|ak)( karnina| karna| olarak)?, MEAL (hemen |SPAN )?once(si)?',
  tok: '(tok|tk)( karnina| karna| olarak)?, MEAL (hemen )?sonra(si)?',
  farketmez: '(ac|tok)( karnina)? (veya |ya da )?(ac|tok)( karnina)?( (farketmez|fark etmez))?',
  // "Sağ göze 2x1, sol göze 1x1" is two plans.
  side: '(sag|sol) BODY',

  // Before a dose it is the next medicine: "Ağrı kesici 3x1".
  remark: `(?!PART)[a-z]+\\s(ilaci|icin), (ile )?gargara
    FOOD( urunleri| suyu)?( ile)?( birlikte)? [a-z]+m[ae]yin(iz)?, ([a-z]+ )?(yutma|cigneme)yin(iz)?
    (uyku|uyku hali|uyusukluk|sersemlik|bas donmesi) (yapar|yapabilir), gunesten VERB`,

  harmless: `VERB, HOW, (her |2 |her 2 |her 1 |1 )?BODY( BODY)*, (1|yarim) (buyuk |dolu )?(bardak|litre), MEAL SPAN sonra
    her gun, 1 gunde, PERIOD 1 gun

    PRINTED* DATE, PRINTED+ \\S*\\d\\S*( saat TIME)?, \\d{8,13}
    (skt|son kullanma|son kul( tar)?|miad|miadi|exp|uretim)( tarihi)? \\d\\d?[-./]\\d\\d(\\d\\d)?([-./]\\d+)?
    PRICE #, (PRICE |toplam )?(# x )?# (tl|try|₺), toplam # kalem( ilac)?, (?<=gunde .*)# aylik, (30|60|90) gunluk
    toplam # (mg|mcg|ml), # (gun|hafta|ay) sonra kontrol(e gel[a-z]*)?, kontrol # (gun|hafta|ay) sonra, scanned( (with|by) \\S+)?
    #( #)? (kutu|kt), \\d(?= 1 (gun(de)?|hafta) # x DECIMAL)
    (da?|dtd|dtd no|no?|adet|kutu|kutu adedi|kutu sayisi|miktar|verilen) (#|i+|l)( #(?! x))?( (kutu|kt|adet|box|sise))?
    (doz|dozu)(?= (#|DAILY)), (kullanim|tarif)[a-z]*( (sekli|sikligi|yolu|dozu))?, s`,
};

const CAPITALS: Record<string, string> = {
  N: '(?<number>[1-9]\\d{0,2})DIGITS_END',
  // Other decimals are prices: "2 x 9,75".
  M: `(\\d/\\d|[0-3][.,]50?|0[.,][27]5|\\d([.,]00?)?( bucuk)?|\\d[.,]\\d(?= (olcek|ml|cc|mg))|
    \\d{2,3}([.,](00?|50?))?(?= (unite|iu|ml|cc|mg|mcg|damla|u\\b))|\\d{0,2} ?[½¼]|yarim|ceyrek|birer|ikiser|[li])DIGITS_END`,
  '#': '(\\d+([.,]\\d+)*)',
  DECIMAL: '\\d+[.,]\\d+',
  DIGITS_END: '(?![-.,/:]?\\d)',
  PIECE: `(tablet|f?tb|tab|tbl|kapsul|kaps?|kps|draje|drj|damla|fitil|ovul|pastil|flaster|sase|poset|ampul|amp|flakon|enjektor|
    kalem)`,
  UNIT: `((film )?PIECE|adet(?! ?:)|tane|hap|gtt|puff?|fis(?! no)|nefes|inhalasyon|sikim|puskurtme|olcek|fl|nebul|enjeksiyon|igne|
    (tatli |yemek |cay )?kasi(k|gi)|(?<!([3-9]|\\d\\d) )doz|unite|iu|(?<=([4-9]|\\d\\d) )u|ml|cc|mg|mcg)`,
  TIMES: '(kez|defa|kere|sefer)',
  PART: '(sabah|ogle|aksam|gece)',
  DAILY: '(gunde|gunluk|her gun)',
  WEEKLY: '(haftada|haftalik|her hafta|(her )?hf)',
  COURSE: '(toplam |en fazla |en cok |(kullanim |tedavi )?sure(si)? )',
  PERIOD: '(kullanim )?periyo(t|du)',
  SPAN: '(en az )?(#|yarim) (saat|dakika|dk)',
  MEAL: '(yemek|yemeg|ogun)(ler)?(in)?([td]en)?',
  BODY: `(ic|dis|alt|ust|uc|kas|damar|gobek|hasta|yere|yerlere|kuru|temiz|temizlenmis|agriyan|etkilenen|kasinan|yanan|(goz|
    kulak|karin|kulag|burun|burn|bogaz|agi?z|dil|dudak|dudag|kapa[gk]|tirnag|cil[dt]|deri|deli[gk]|lezyon|yara|bolge|cevre|kalca|
    bacak|sac)ENDING)`,
  // Not any letters: Diltizem is no tongue ("dil").
  ENDING: '([aeiu]|n|l[aeiu]r?|s[iu]|y[ae]|[dt][ae]|[iu]z|alti)*',
  HOW: `(lutfen|agizdan|yoluyla|p?er os|peroral|oral|po|im|iv|sc|icine|alti(na|ndan)?|ustune|subkutan|inhal(e|asyon)|
    nefesle|(buhar( makinesi)?|inhaler|nebul(e|izator)?)(le|la| ile)|burundan|nazal|rektal|makattan|vajinal|topikal|haricen|bol|
    ince|yeterli|biraz|sicak|ilik|soguk|yagli|suyla|suda|((meyve|portakal) suyu|su|sut|ayran) ile|(yemek|yemeg|
    ogun)[a-z]*( ile)?|birlikte|beraber|lokal|hep|ayni saatte|sirasinda|ara(s|lar)inda|bas[il]nda|baslangicinda|ortasinda|
    sonunda|devamli|surekli|duzenli|olarak|aksatmadan|cignen?meden|bolmeden|raporlu( ilac)?|devam)`,
  // "Kullanınız", "sürülür", "eritilerek", but neither "almayınız" nor "azaltınız".
  STEP: '(azalt|art?tir|dusurul|dusul|inil|cikil|yukselt)',
  VERB: `(?!STEP|kes|birak|atla|degis|basla|bekle|[cs]efdinir)([a-z]+(?<!m[ae]y)(iniz|unuz|[iu]lir|ulur|inir|unur|[ae]nir|acak|ecek|arak|erek)|
    (al|kullan|sur|yap|yut|damlat)([iu]n)?|alinmalidir)`,
  HOUR: '([01]?\\d|2[0-3])',
  QUARTER: '(00|15|30|45)', // nobody is told to take a medicine at 14:35
  TIME: '\\d\\d?[:.]\\d\\d([:.]\\d\\d)?',
  DATE: `([0-3]?\\d[-./](0?\\d|1[0-2])[-./](\\d{4}|\\d\\d))( WEEKDAY)?( saati?)?( TIME)?`,
  WEEKDAY: '(pazartesi|sali|carsamba|persembe|cuma|cumartesi|pazar)',
  PRINTED: `((recete|rapor|islem|satis|ilac|verilis|kontrol|randevu|basim|kayit|fis|tarihi?|saati|(?<=(recete|rapor|ilac) )bitis|
    lot|sn|pn|barkod|gtin|karekod|parti|seri|protokol|takip|no|kodu) )`,
  PRICE: '(birim fiyat|fiyat|fiyati|tutar|tutari|ucret|katilim payi|hasta payi|kdv dahil|psf)',
  FOOD: '(alkol|alkollu icki|sut|sut ve sut|greyfurt|antiasit|demir|kalsiyum|cay)',
  // "95 mg/dl" is a laboratory value. In "5O0 mg" a misread digit still marks a strength, and "JU" is a misread "IU".
  MASS: '(mg|mcg|[µμ]g|(anti-xa )?[ijl]?u|ml|gr?)(?![a-z]| (dl|l|kg|dk|min)\\b)',
  STRENGTH:
    '(%? ?([a-z]?#[a-wyz\\d]*|# 000)( (mg )?[/+] ?#)* MASS( (# )?(ml|gr?|doz|saat(?! ar))\\b)?|% ?#(?= (# ml )?FORM)|(?<=FORM )% ?#)',
  FORM: `((film|kapli|tek dozluk|pediatrik|efervesan|cigneme|agizda|suda|dagilan|cozunen|enterik|yumusak|kontrollu|uzatilmis|
    salimli|retard|depo|mikropellet|pellet|oral|goz|kulak|burun|nazal|vajinal|rektal|kullanima|enjeksiyonluk|hazir|dolu|kuru|
    steril|transdermal|im|iv|sc|cr|er|mr|sr|xr) )*((PIECE|sprey|merhem|krem|(flex|kwik)?pen|jel|losyon|solusyon|cozelti|suspansiyon|supozituvar|
    kartus|likit|inhaler|nebul|gargara)(si|[iu])?|turbuhaler|diskus|surup|surubu|pomad|pomat|susp|toz)(?![a-z]|/gun)`,
};

/** Empty too, but not between two digits: "12 x 1" is no "1 2 x 1". */
const BLANK = String.raw`(?:[\s,;:()"'|/!-]+|(?<!\d)|(?!\d))`;

const expand = (source: string): string =>
  source.replace(/(?<!\\)(?:[A-Z_]+|#)/g, (word) => expand(CAPITALS[word]?.replace(/\n\s*/g, '') ?? word));

/** The source of a regular expression for a phrase as in the table. */
export const pattern = (phrase: string) =>
  expand(phrase)
    .replace(/\((?!\?)/g, '(?:')
    .replace(/\s+/g, BLANK);

const PHRASES = Object.entries(TABLE).flatMap(([kinds, phrases]) =>
  phrases.split(/, |\s*\n\s*/).map((phrase) => ({
    kinds: kinds.split(' ') as Kind[],
    words: new RegExp(`(?:${pattern(phrase)})(?!(?<=[a-z])[a-z]|(?<=\\d)[-.,/:]?\\d)`, 'sy'),
  })),
);
export const AS_NEEDED =
  /\b(?:l\.?h|prn|gere[kg](?:ti|ir|in)[a-z]*)\b|\b(?!tabaka)[a-z]+ (?:halinde|ol(?:dukca|ursa|unca|dugunda)|varsa)\b/;
const BETWEEN = new RegExp(BLANK, 'y');
/** A line of at least two words that is about something else: "Geçmiş olsun", "İyice çalkalayınız". */
const OTHER_LINE = /(?<=\n[^a-z\d\n]*)[a-z]+[^\S\n]+[^\n\d]+(?=\n|$)/y;
const ABOUT_DOSES = anyOf(
  'sabah ogle aksam gece gun hafta yemek yemeg karnina kez defa doz tablet tane bir yarim bitis tarih',
);
const CONDITION = /s[ae]\b|m[ae]y[ai]n|m[ae]z\b|azalt|artir/;

export interface Phrase {
  kinds: Kind[];
  words: string;
  number: number;
}

/** Cuts folded directions into phrases, always taking the longest that fits. Undefined where none does. */
export function readPhrases(text: string): Phrase[] | undefined {
  const found: Phrase[] = [];
  for (let at = 0; ; ) {
    BETWEEN.lastIndex = at;
    at += BETWEEN.exec(text)?.[0].length ?? 0;
    if (at === text.length) return found;
    let longest: Phrase | undefined;
    for (const { kinds, words } of PHRASES) {
      words.lastIndex = at;
      const match = words.exec(text);
      if (match && match[0].length > (longest?.words.length ?? 0)) {
        longest = { kinds, words: match[0], number: Number(match.groups?.number ?? 1) };
      }
    }
    if (!longest) {
      OTHER_LINE.lastIndex = at;
      const [line] = OTHER_LINE.exec(text) ?? [];
      if (!line || ABOUT_DOSES.test(line) || CONDITION.test(line)) return undefined;
      longest = { kinds: ['remark'], words: line, number: 1 };
    }
    found.push(longest);
    at += longest.words.length;
  }
}
