import type { QuizAnswer, QuizResult, QuizSessionRecord } from '../../core/records/games/quizSessions.ts';
import { sum } from '../../shared/numbers.ts';
import {
  QUIZ_LENGTH,
  type QuizQuestion,
  soruTekrarAnahtari,
  successRate,
  type Translatable,
} from '../../shared/quiz.ts';
import { type Random, shuffle } from '../shared/shuffle.ts';

/** A quiz under way. It lives in memory only. */
export interface QuizSession {
  id: string;
  kullaniciId: string;
  sorular: QuizQuestion[];
  baslamaTarihi: string;
}

/** Question id to the id of the chosen option. */
export type QuizAnswerMap = Record<string, string>;
/** Question id to the number of finished quizzes that asked it. */
export type QuizSeenMap = Map<string, number>;

export class TooFewQuestions extends Error {
  override message = 'Quiz baslatmak icin en az 20 aktif soru gereklidir.';
}

export function soruGorulmeHaritasiOlustur(quizzes: Pick<QuizSessionRecord, 'soruIdListesi'>[]): QuizSeenMap {
  const seen: QuizSeenMap = new Map();
  for (const id of quizzes.flatMap((quiz) => quiz.soruIdListesi)) seen.set(id, (seen.get(id) ?? 0) + 1);
  return seen;
}

const soruSiklariniKaristir = (question: QuizQuestion, random: Random): QuizQuestion => ({
  ...question,
  siklar: shuffle(question.siklar, random).map((option, i) => ({ ...option, siraNo: i + 1 })),
});

/** The least seen questions, in random order. Copies of a question count once, even if the quiz gets shorter by it. */
export function quizSorulariniSec(bank: QuizQuestion[], seen: QuizSeenMap, random: Random, count = QUIZ_LENGTH) {
  const eligible = bank.filter(({ aktifMi, siklar }) => aktifMi && siklar?.length === 3);
  if (eligible.length < count) throw new TooFewQuestions();
  const timesSeen = ({ id }: QuizQuestion) => seen.get(id) ?? 0;
  const taken = new Map<string, QuizQuestion>();
  for (const question of shuffle(eligible, random).sort((a, b) => timesSeen(a) - timesSeen(b))) {
    if (taken.size === count) break;
    const key = soruTekrarAnahtari(question);
    const isTaken = taken.has(key) || [...taken.values()].some(({ id }) => id === question.id);
    if (!isTaken) taken.set(key, soruSiklariniKaristir(question, random));
  }
  return shuffle([...taken.values()], random);
}

export const resultBand = (rate: number) => (rate >= 85 ? 'excellent' : rate >= 60 ? 'good' : 'starting');

const STORED_MESSAGES = {
  excellent: 'Harika gidiyorsunuz. Saglikli gida bilinciniz guclu gorunuyor.',
  good: 'Iyi bir ilerleme var. Bir tur daha cozerek puaninizi artirabilirsiniz.',
  starting: 'Baslangic icin iyi bir adim attiniz. Quiz tekrarinda daha farkli sorularla devam edebilirsiniz.',
};

/** Scores a run. A question without an answer counts as wrong. */
export function quizSonucuOlustur(
  { sorular, ...run }: QuizSession,
  answers: QuizAnswerMap,
  now: string,
): QuizSessionRecord {
  const isRight = ({ id, siklar }: QuizQuestion) => siklar.some((one) => one.dogruMu && one.id === answers[id]);
  const cevaplar = sorular.map(
    (question): QuizAnswer => ({
      id: `cevap-${run.id}-${question.id}`,
      oturumId: run.id,
      soruId: question.id,
      secilenSikId: answers[question.id] ?? '',
      dogruMu: isRight(question),
      cevaplamaTarihi: now,
    }),
  );
  const right = sorular.filter(isRight);
  const counts = {
    toplamSoru: sorular.length,
    dogruSayisi: right.length,
    yanlisSayisi: sorular.length - right.length,
    kazanilanPuan: sum(right.map(({ puan }) => puan || 0)),
  };
  const basariOrani = successRate(right.length, sorular.length);
  const sonuc: QuizResult = { ...counts, basariOrani, mesaj: STORED_MESSAGES[resultBand(basariOrani)] };
  const soruIdListesi = sorular.map(({ id }) => id);
  return { ...run, soruIdListesi, bitisTarihi: now, tamamlandiMi: true, ...counts, cevaplar, sonuc };
}

/** An editor's text in the language, else in English, else as stored. The stored text is the Turkish one. */
export function yerelMetniCoz(stored: string, { yerelMetinler = {} }: Translatable, language: string): string {
  const code = language.toLowerCase();
  const base = code.split('-')[0] as string;
  return yerelMetinler[code] || yerelMetinler[base] || (base !== 'tr' && yerelMetinler.en) || stored;
}
