/*
 * Joins the pure quiz rules to the stored records: one function draws a run, the other scores it
 * and saves the session. Saved sessions feed the next draw, which prefers the questions they asked
 * least.
 */
import { quizOturumlariniGetir, saveQuizSession } from '../../core/records/games/quizSessions.ts';
import { createId } from '../../core/store/json.ts';
import { getLocalQuizQuestions } from './quizBank.ts';
import {
  type QuizAnswerMap,
  type QuizSession,
  quizSonucuOlustur,
  quizSorulariniSec,
  soruGorulmeHaritasiOlustur,
} from './quizRules.ts';

/** Draws a quiz from the phone's bank, which the start screen refreshes: a start never waits for the network. */
export async function quizBaslat(kullaniciId: string): Promise<QuizSession> {
  // Just finished quizzes are read, so a run that was dropped does not count its questions as
  // seen.
  const [bank, finished] = await Promise.all([getLocalQuizQuestions(), quizOturumlariniGetir(kullaniciId)]);
  const sorular = quizSorulariniSec(bank, soruGorulmeHaritasiOlustur(finished), Math.random);
  return { id: createId('quiz-oturum'), kullaniciId, sorular, baslamaTarihi: new Date().toISOString() };
}

export async function quizSonucuKaydet(run: QuizSession, answers: QuizAnswerMap) {
  const record = quizSonucuOlustur(run, answers, new Date().toISOString());
  await saveQuizSession(record);
  return record;
}
