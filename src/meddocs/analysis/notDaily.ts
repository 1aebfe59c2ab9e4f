import { AS_NEEDED } from './directions.ts';
import { isOtherDose } from './otherDose.ts';
import { slug } from './words.ts';

const NOT_DAILY = [
  // "Gerektiğinde", "Tansiyon yükselirse:", "Sadece ağrıda"
  AS_NEEDED,
  /[a-z]{2}(?:[aiu][rz]sa|[eiu][rz]se)\b/,
  /\b(?:luzum|lazim|ihtiyac|sadece|yalnizca|bazen|ara sira|acil durum|(?:ara|atag[a-z]*|agri(?:sin)?)da\b)/,
  // "Ayda bir", "Cuma günleri"
  /\b(?:(?:ay|yil|ramazan)da|(?<!\d )aylik|gun ?asiri)\b/,
  /\b(?:pazar(?:tesi)?|sali|carsamba|persembe|cuma(?:rtesi)?)(?:l[ae]ri| gun[a-z]+)\b/,
  // Stopped or paused, but not "bırakmayın" and "kesilmeden"
  /\b(?:kes(?:il|ti(?!ne)|ecek|\W*$|in:)|birak|durdur|sonlan|son ver|cikar|kaldiril|stop|iptal|ara ver)(?![a-z]*m[ae](?:[dmy]|\b))/,
  // "Kullanmayın:", "Almıyor", "Devam edilmeyecek", but neither "Kullanmaya başladığı" nor "Aç karnına almayın"
  /(?<!karnina )\b(?:kullan|al|ic|devam e[dt])(?:il)?m(?:iyor|[ae](?:y(?![ae]\b)|di|sin|m[ae]|\W*$))/,
  // Taken formerly, or only in hospital
  /\b(?:artik|eskiden|eski\W*[:-]|gecmiste|once kullan|hastanede\b|yatis(?:ta|inda| sirasinda)\b)/,
  /\b(?:eski|onceki|gecmis|yasak|sakincali|cikan|tamamlan[a-z]+) (?:ilac|tedavi)/,
];
const ABOUT_NO_MEDICINE = [
  // "Kesilen ilaçlar: yok", "Eski ilaçlarına devam edecek"
  /(?<!artik |simdi )yok(?!sa)|devam(?:\W*$| ed(?:il)?(?:ecek|in))/,
  // "Şikayeti olursa doktora başvurun", "Sigarayı bıraktı"
  /basvur|\b(?:gel(?:in|sin|iniz)|ara(?:yin|yiniz)|haber ver[a-z]+|arac|tuz|greyfurt)\b|sigara|alkol/,
];

/** Whether a title, or the words before a name, say that what follows is stopped, or taken only at times. */
export function isNotDaily(line: string): boolean {
  const says = (signs: RegExp[]) => signs.some((words) => words.test(slug(line)));
  return isOtherDose(line) || (says(NOT_DAILY) && !says(ABOUT_NO_MEDICINE));
}
