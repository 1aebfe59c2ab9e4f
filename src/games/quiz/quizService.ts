import { i18n } from '../../core/i18n/i18n.ts';
import { quizOturumlariniGetir, saveQuizSession } from '../../core/records/games/quizSessions.ts';
import { createId } from '../../core/store/json.ts';
import { setEtiketiniTemizle, type Translatable } from '../../shared/quiz.ts';
import { getLocalQuizQuestions } from './quizBank.ts';
import {
  type QuizAnswerMap,
  type QuizSession,
  quizSonucuOlustur,
  quizSorulariniSec,
  soruGorulmeHaritasiOlustur,
  yerelMetniCoz,
} from './quizRules.ts';

/** Draws a quiz from the phone's bank, which the start screen refreshes: a start never waits for the network. */
export async function quizBaslat(kullaniciId: string): Promise<QuizSession> {
  const [bank, finished] = await Promise.all([getLocalQuizQuestions(), quizOturumlariniGetir(kullaniciId)]);
  const sorular = quizSorulariniSec(bank, soruGorulmeHaritasiOlustur(finished), Math.random);
  return { id: createId('quiz-oturum'), kullaniciId, sorular, baslamaTarihi: new Date().toISOString() };
}

export async function quizSonucuKaydet(run: QuizSession, answers: QuizAnswerMap) {
  const record = quizSonucuOlustur(run, answers, new Date().toISOString());
  await saveQuizSession(record);
  return record;
}

/** A prompt or an option in the interface language. A newer server may name a key that this version lacks. */
export function quizText(stored: string, text: Translatable): string {
  const key = text.ceviriAnahtari;
  return key && i18n.exists(key) ? i18n.t(key) : setEtiketiniTemizle(yerelMetniCoz(stored, text, i18n.language));
}
