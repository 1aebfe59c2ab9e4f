/*
 * Stores finished quiz sessions, lists the newest 300 and sums up what an owner's sessions
 * counted. Saving and listing go through the shared calls for families, while the summary reads
 * the same rows in pages and hands only their counts on.
 */
import { z } from 'zod';
import { summarizeQuizzes } from '../../src/shared/quiz.ts';
import { call } from '../http/calls.ts';
import { dayOfMaking, flag, id, label, number, time } from '../http/shapes.ts';
import { family, listCall, MOST_ROWS, saveCall } from './ownedRecords.ts';
import { readPages } from './streamRecords.ts';

// Finished quizzes. They earn no points here: the phone reports those by itself.

const MOST_QUESTIONS = 100;
const count = number.min(0);
const answer = z.object({
  id: label,
  oturumId: id,
  soruId: id,
  secilenSikId: label,
  dogruMu: flag,
  cevaplamaTarihi: time,
});

const quiz = z.object({
  oturumId: id,
  soruIdListesi: z.array(id).max(MOST_QUESTIONS),
  baslamaTarihi: time,
  bitisTarihi: time,
  toplamSoru: count,
  dogruSayisi: count,
  yanlisSayisi: count,
  kazanilanPuan: count,
  cevaplar: z.array(answer).max(MOST_QUESTIONS),
  dayKey: dayOfMaking,
});
type Quiz = z.output<typeof quiz>;

const quizzes = family({
  name: 'quiz_session',
  row: quiz,
  key: (quiz) => quiz.oturumId,
  // The day comes from the end but the order from the start, so a quiz that runs past midnight is
  // dated by its finish.
  dated: (quiz) => quiz.bitisTarihi,
  at: (quiz) => quiz.baslamaTarihi,
  again: 'keeps the first',
});

export const quizCalls = [
  saveCall('/endpoints/SaglikliGidaQuiz.php?action=quiz_sonucu_kaydet', quizzes),
  listCall('/endpoints/SaglikliGidaQuiz.php?action=quiz_listele', quizzes, 300),

  call('POST /endpoints/SaglikliGidaQuiz.php?action=kullanici_ozeti_getir', {
    session: 'user',
    demo: { success: true },
    answer: async ({ db, owner }) => {
      const finished: Omit<Quiz, 'cevaplar' | 'soruIdListesi'>[] = [];
      // The next page is read only after this one has been reduced to its counts.
      for await (const page of await readPages<Quiz>(db, { owner, family: quizzes.name, limit: MOST_ROWS })) {
        finished.push(...page.map(({ cevaplar, soruIdListesi, ...counts }) => counts)); // the rest can fill the memory
      }
      // Without quizzes ozet is undefined, and JSON then leaves the field out.
      return { success: true, ozet: finished.length > 0 ? summarizeQuizzes(owner, finished) : undefined };
    },
  }),
];
