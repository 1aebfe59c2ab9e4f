/** What a phrase says. `harmless` is how to take it, advice, and what a till or a box has printed. */
export type Kind =
  | ('count' | 'times' | 'hoursApart' | 'row' | 'weekly' | 'everySecondDay' | 'asNeeded')
  | ('sabah' | 'ogle' | 'aksam' | 'gece' | 'and' | 'clock' | 'amount' | 'place')
  | ('days' | 'weeks' | 'openEnd' | 'ac' | 'tok' | 'farketmez' | 'printedAt' | 'box' | 'harmless');

/**
 * All that may stand in directions, by kind. A medicine gets times only where these phrases account for every word under
 * its name. So a new notation is a new phrase here, never an exception.
 *
 * They are regular expressions over folded text. A blank also stands for punctuation, or for nothing. N is the phrase's
 * number, # any other, M an amount; the other capitals stand below. Verbs are written in full, so that "alınır" passes and
 * "almayınız" does not.
 */
const TABLE: Partial<Record<Kind | `${Kind} ${Kind}`, string>> = {
  // A clock time alone on its line is when the label was printed.
  printedAt: 'LINE_START(saat )?TIME LINE_END',
  // What the box holds: nobody takes ten tablets.
  box: `(# x )?\\d\\d+ (film )?(tablet|f?tb|kapsul|draje|sase|ampul), # x # ml (ampul|flakon|kartus|kalem|enjektor)
    5 x # ml`,

  // How often a day. All that says so has to give the same number.
  count: 'DAILY N TIMES, DAILY tek doz, (gunde )?N ogun',
  'count amount': 'DAILY (1|tek) UNIT',
  'count times': `N x M( UNIT)?(/gun)?, N x DECIMAL 1 gun
    (l )?(DAILY|1 gun(de)?)( 1)? N x M( UNIT)?`,
  hoursApart: `(her )?N saatte 1( TIMES)?
    (her )?N saat(lik)? (ara|arayla|ara ile|aralarla|aralikla|araliklarla)`,
  // The amounts for morning, noon, evening and night.
  row: `DOSE([-+]DOSE){2,3}
    sabah ogle aksam( DOSE){3}
    sabah ogle aksam gece( DOSE){4}`,

  sabah: `(her )?sabah(lari|leyin)?( (kalkinca|uyaninca))?
    kahvalti(da| ile|yla| sirasinda)`,
  'sabah ac': 'kahvaltidan (SPAN )?once',
  'sabah tok': 'kahvaltidan (hemen )?sonra',
  'sabah farketmez': 'kahvaltidan once veya sonra',
  ogle: '(her )?ogle(n|nleri|leri|yin|leyin)?',
  aksam: '(her )?aksam(lari|leyin)?',
  gece: `(her )?gece(leri|leyin)?
    (gece |aksam )?(yatarken|yatmadan)
    (gece |aksam )?(yatmadan|uyumadan|uykudan) (hemen |SPAN )?once`,
  // Between two of these. Dangling, it has lost one.
  and: '(?<=(kahvalti|sabah|ogle|aksam|gece|\\d)[a-z]* )ve(?= (sabah|ogle|aksam|gece|yat|HOUR))',
  clock: `(saat )?HOUR:QUARTER( [dt][ae])?
    (saat HOUR[.]QUARTER|(saat )?HOUR[.:]QUARTER( (ve )?HOUR[.:]QUARTER)+)( [dt][ae])?`,

  weekly: `(sadece )?WEEKLY (sadece )?(1|tek)( (TIMES|gun|doz|UNIT))?
    (1 )?WEEKLY 1 x M( UNIT)?
    1 hafta 1 x DECIMAL
    1 haftada, WEEKLY 1 gun WEEKDAY, periyot 1 hafta, her (hafta|hf), (her )?7 gunde 1( TIMES)?`,
  everySecondDay: 'gun asiri, (her )?2 gunde 1( (TIMES|UNIT|x M( UNIT)?))?',
  asNeeded: `lh, prn, gerektikce, gerekirse, gerektiginde, gerektigi (zaman|durumda)
    (gerek|luzum|ihtiyac)[ui]? (halinde|oldukca|olursa|oldugunda|duydukca|duyuldugunda)
    SYMPTOM (oldukca|olursa|olunca|oldugunda|varsa|halinde)
    (gunde )?(en fazla|en cok|maksimum)( gunde)? # (TIMES|UNIT)`,

  // In the columns of an e-prescription, "7 gün" and "2 hafta" are how often, not how long.
  days: `COURSE?(?<!x DECIMAL )(?!1 gun)N gun(?! (1 x|# x DECIMAL))( (boyunca|sureyle|sure ile|icin))?
    N gunluk (tedavi|kur)`,
  weeks: `(?<=[2-9] x M\\s*[,(/]\\s*|(gunde|her gun|saatte|sabah|aksam|gece|haftada) .*)N hafta
    COURSE?N hafta (boyunca|sureyle|sure ile)`,
  openEnd: '#-# gun( (boyunca|sureyle))?, (?<!\\d\\d UNIT )(kutu |ilac |tup |sise )?(bitene|bitinceye) kadar',

  // A bare number is one only after a part of the day.
  amount: `M( s?er)? UNIT( M (ml|cc|mg)| \\d LINE_END)?, doz M(?! x)( UNIT)?, yarim, \\d\\d u
    ince( 1)? tabaka( halinde)?
    (?<=(sabah|ogle|aksam|gece)[a-z]* )(M|\\d\\d)(?! (x|gun|hafta|ay|yil|TIMES|saat))`,

  ac: '(ac|ak)( karnina| karna| olarak)?, MEAL (hemen |SPAN )?once, (yemek|ogun) oncesi, MEAL 2 saat sonra',
  tok: '(tok|tk)( karnina| karna| olarak)?, MEAL (hemen )?sonra, (yemek|ogun) sonrasi',
  farketmez: '(ac|tok)( karnina)? (veya |ya da )?(ac|tok)( karnina)?( (farketmez|fark etmez))?, MEAL once veya sonra',

  // Two places are two plans.
  place: `(sag |sol |her 2 |2 )?(goz|kulak|kulag)(a|e|un|une|lere|unuze|ina|iniza|lara)?
    (alt |sag |sol )*goz kapagi(na| icine)
    (her )?(1 |2 )?burun deli[gk](i|ine|lerine), (her 2 )?(buruna|burna)
    bogaza, cilde, deriye, sacli deriye, (agiz|burun|kulak|goz) icine, dil ustune, lezyona, lezyonlara, yaraya, tirnaga, dudaga
    (agriyan|etkilenen|lezyonlu|kasinan|hasta|yanan|kuru|temiz|temizlenmis)( kuru| temiz)? (bolge|yer|cild|deri)(ye|lere|e)`,

  harmless: `VERB, lutfen, her gun, 1 gunde, periyot 1 gun
    agizdan, agiz yoluyla, oral, peroral, per os, po, im, iv, sc, kas icine, damar icine, kalcadan
    gobek cevresin(e|den)
    (cilt|deri) (alti|altina|altindan), subkutan, inhalasyon, inhale, nefesle, burundan, nazal, rektal, makattan
    vajinal, topikal, haricen
    (bol |yeterli |biraz |(1|yarim) (buyuk |dolu )?bardak )?(sicak |ilik )?(su|suyla|su ile|suda|meyve suyu ile|sut ile|ayran ile)
    eritilerek, eriterek, cozulerek, karistirilarak, sulandirilarak, masaj yaparak, cignemeden, cigneyerek
    butun olarak, bolmeden
    (ile )?gargara, yemegin (basinda|ortasinda|sonunda)
    (yemek|yemeg|ogun)(ler)?(le|[dt]e|in|inde|iyle|i)?( ile)?( (birlikte|sirasinda|arasi|arasinda|aralarinda|ortasinda))?
    MEAL SPAN sonra
    devamli, surekli, duzenli( olarak)?, aksatmadan, omur boyu, raporlu( ilac)?, devam( edilecek| ediniz)?
    (her gun )?ayni saatte
    REASON ilaci, (seker|tansiyon|kolesterol) icin, antibiyotik, agri kesici, mide koruyucu, kan sulandirici

    (uyku|uyku hali|uyusukluk|sersemlik|bas donmesi) (yapar|yapabilir), gunesten (korununuz|kacininiz)
    FOOD( urunleri| suyu)?( ile)?( birlikte)? AVOID
    (arac|arac ve makine) kullanmayiniz, (doktora|doktorunuza) danismadan (birakmayiniz|kesmeyiniz)
    ((kullanmadan|icmeden) once )?(iyice )?calkalayiniz, (agiz|agzinizi) (calkalanir|calkalayiniz)
    (kullanma talimatini|prospektusu) okuyunuz
    (cocuklarin )?(ulasamayacagi|goremeyecegi|erisemeyecegi) (yerde|yerlerde) saklayiniz
    (buzdolabinda|serin yerde|oda sicakliginda|# (c|derece(nin)?) altinda)( oda sicakliginda)? saklayiniz
    scanned( (with|by) \\S+)?, \\S+ ile tarandi, gecmis olsun, acil sifalar( dileriz)?, saglikli gunler( dileriz)?
    # (gun|hafta|ay) sonra kontrol, etken madde \\S+, kase, imza, sayfa #( #)?

    PRINTED* (tarih|tarihi) DATE, (verilis|bitis|kontrol|randevu)? DATE, PRINTED saati TIME
    (skt|son kullanma|son kul( tar)?|miad|miadi|exp|uretim)( tarihi)? EXPIRY
    (lot|sn|pn|barkod|gtin|karekod)( no)? CODE, (parti|seri|protokol|takip|PRINTED) (no|kodu) CODE( saat TIME)?
    PRICE #, (PRICE |toplam )?(# x )?# (tl|try|₺), toplam # kalem( ilac)?, (?<=gunde .*)# aylik, toplam # (mg|mcg|ml)
    dib, (da?|dtd|dtd no|no?|adet|kutu|kutu adedi|kutu sayisi|miktar|verilen) (#|i+|l)( #(?! x))?( (kutu|adet|box))?
    #( #)? kutu
    \\d(?= 1 (gun|hafta) # x DECIMAL)
    (doz|dozu)(?= (#|DAILY)), (kullanim|kullanim sekli|kullanimi|tarif|sig|s|rp)`,
};

const CAPITALS: Record<string, string> = {
  N: '(?<number>[1-9]\\d{0,2})DIGITS_END',
  M: `(\\d/\\d|\\d([.,](00?|50?|25|75|\\d))?( bucuk)?|\\d{2,3}([.,](00?|50?))?(?= (unite|iu|ml|cc|mg|mcg|damla|u\\b))|
    \\d{0,2} ?[½¼]|yarim|ceyrek|birer|ikiser|[li])DIGITS_END`,
  '#': '(\\d+([.,]\\d+)*)',
  DECIMAL: '\\d+[.,]\\d+',
  DIGITS_END: '(?![-.,/:]?\\d)',
  DOSE: '([0-4](?!\\d)|[½¼])',
  UNIT: `(film tablet|tablet|f?tb|tab|tbl|kapsul|kap|kps|draje|drj|adet(?! ?:)|tane|hap|damla|gtt|puff?|fis(?! no)|nefes|
    inhalasyon|sikim|puskurtme|olcek|(tatli |yemek |cay )?kasi(k|gi)|sase|poset|ampul|amp|flakon|fl|enjektor|enjeksiyon|igne|kalem|
    fitil|ovul|pastil|flaster|(?<!([3-9]|\\d\\d) )doz|unite|iu|ml|cc|mg|mcg)`,
  TIMES: '(kez|defa|kere|sefer)',
  DAILY: '(gunde|gunluk|her gun)',
  WEEKLY: '(haftada|haftalik|her hafta|(her )?hf)',
  COURSE: '(toplam |en fazla |(kullanim |tedavi )?sure(si)? )',
  SPAN: '(en az )?(#|yarim) (saat|dakika|dk)',
  MEAL: '(yemek|yemeg|ogun)(ler)?(in)?([td]en)?',
  HOUR: '([01]?\\d|2[0-3])',
  QUARTER: '(00|15|30|45)', // nobody is told to take a medicine at 14:35
  TIME: '\\d\\d?[:.]\\d\\d([:.]\\d\\d)?',
  DATE: `([0-3]?\\d[-./](0?\\d|1[0-2])[-./](\\d{4}|\\d\\d)|\\d\\d? MONTH \\d{4})( WEEKDAY)?( saati?)?( TIME)?`,
  MONTH: '(ocak|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|aralik)',
  WEEKDAY: '(pazartesi|sali|carsamba|persembe|cuma|cumartesi|pazar)',
  EXPIRY: '\\d\\d?[-./]\\d\\d(\\d\\d)?([-./]\\d+)?',
  CODE: '\\S*\\d\\S*',
  PRINTED: '((recete|rapor|islem|satis|ilac|verilis|bitis|kontrol|basim|kayit|fis) )',
  PRICE: '(birim fiyat|fiyat|fiyati|tutar|tutari|ucret|katilim payi|hasta payi|kdv dahil|psf)',
  VERB: `(alinir|aliniz|alin|alinacak|alinmalidir|kullanilir|kullaniniz|kullanin|kullan|kullanilacak|icilir|iciniz|icilecek|
    yutulur|yutunuz|uygulanir|uygulayiniz|uygulanacak|surulur|surunuz|surulecek|damlatilir|damlatiniz|damlatilacak|sikilir|
    sikiniz|cekilir|cekiniz|cignenir|cigneyiniz|emilir|yapilir|yapiniz|yapilacak|yapistirilir|degistirilir|
    takilir|edilir|ediniz)`,
  FOOD: '(alkol|alkollu icki|sut|sut ve sut|greyfurt|antiasit|demir|kalsiyum|cay)',
  AVOID: '(almayiniz|kullanmayiniz|icmeyiniz|alinmaz|kullanilmaz)',
  SYMPTOM: '(siddetli |bas |yuksek )?(agri|ates|bulanti|kasinti|oksuruk)[is]?i?',
  REASON: '(seker|tansiyon|kalp|kolesterol|mide|tiroid|guatr|alerji|prostat|vitamin|demir)',
  // "95 mg/dl" is a laboratory value. In "5O0 mg" a misread digit still marks a strength.
  MASS: '(mg|mcg|[µμ]g|(anti-xa )?iu|ml|gr?)(?![a-z]| (dl|l|kg|dk|min)\\b)',
  STRENGTH: '(%? ?([a-z]?#[a-z\\d]*|# 000)( (mg )?[/+] ?#)? MASS( (# )?(ml|gr?|doz|saat)\\b)?|% ?#|# ?%)',
  FORM: `((film|kapli|tek dozluk|pediatrik|efervesan|cigneme|agizda|suda|dagilan|cozunen|enterik|yumusak|kontrollu|
    uzatilmis|salimli|retard|depo|oral|goz|kulak|burun|nazal|vajinal|rektal|kullanima|enjeksiyonluk|hazir|dolu|kuru|steril|im|iv|
    sc|mr|sr|xr) )*((tablet|kapsul|ampul|flakon|sprey|merhem|krem|enjektor|kalem|(flex|kwik)?pen|jel|losyon|solusyon|cozelti|
    suspansiyon|supozituvar|kartus|fitil|flaster)[iu]?|surup|surubu|damla|damlasi|gargara|gargarasi|ftb|tb|tab|kps|amp|draje|
    pomad|pomat|sase|inhaler|ovul|susp|toz)(?![a-z])`,
  LINE_START: '(?<=(^|\\n)[^a-z\\d\\n]*)',
  LINE_END: '(?=[^a-z\\d\\n]*(\\n|$))',
};

const BLANK = String.raw`[\s,;:()"'|/!-]*`;

const expand = (source: string): string =>
  source.replace(/(?<!\\)(?:[A-Z_]+|#)/g, (word) => expand(CAPITALS[word]?.replace(/\n\s*/g, '') ?? word));

/** A regular expression takes the first alternative that fits, so the longer ones come first. */
const longestFirst = (alternatives: string) =>
  alternatives
    .split('|')
    .sort((a, b) => b.length - a.length)
    .join('|');

/** The source of a regular expression for a phrase as in the table. */
export const pattern = (phrase: string) =>
  expand(phrase)
    .replace(/(?<=\()[a-z \d|]+(?=\))/g, longestFirst)
    .replace(/\((?!\?)/g, '(?:')
    .replace(/\s+/g, BLANK);

const PHRASES = Object.entries(TABLE).flatMap(([kinds, phrases]) =>
  phrases.split(/, |\s*\n\s*/).map((phrase) => ({
    kinds: kinds.split(' ') as Kind[],
    words: new RegExp(`(?:${pattern(phrase)})(?!(?<=[a-z])[a-z]|(?<=\\d)[-.,/:]?\\d)`, 'sy'),
  })),
);
const BETWEEN = new RegExp(BLANK, 'y');

/** A line with one of these before its strength names no medicine. What it is taken against or with may be part of a name. */
export const DIRECTION_WORDS = new Set(
  expand(
    Object.values(TABLE)
      .join(' ')
      .replace(/SYMPTOM|REASON|FOOD/g, ''),
  ).match(/(?<!\\)[a-z]{3,}/g),
);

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
    if (!longest) return undefined;
    found.push(longest);
    at += longest.words.length;
  }
}
