import { sum } from '../../../shared/numbers.ts';
import { readOptionalJSON } from '../../store/json.ts';
import { newestFirst } from '../../sync/rowList.ts';
import { QUIZ_SESSIONS_KEY } from './keys.ts';

/** What rankings, badges and share cards read of a stored quiz. */
export interface QuizSessionRecord {
  kullaniciId: string;
  tamamlandiMi: boolean;
  baslamaTarihi: string;
  bitisTarihi?: string;
  dogruSayisi: number;
  yanlisSayisi: number;
  toplamSoru: number;
  kazanilanPuan: number;
  sonuc?: { basariOrani: number };
}

export interface QuizSummary {
  toplamQuizSayisi: number;
  toplamQuizPuani: number;
  saglikliGidaBilinciPuani: number;
  /** 0 to 100. */
  basariOrani: number;
}

/** The user's quizzes on this phone, newest first. */
export async function quizOturumlariniGetir(userId: string): Promise<QuizSessionRecord[]> {
  const all = (await readOptionalJSON<QuizSessionRecord[]>(QUIZ_SESSIONS_KEY)) ?? [];
  return newestFirst(
    all.filter(({ kullaniciId }) => kullaniciId === userId),
    (quiz) => quiz.baslamaTarihi,
  );
}

/** The totals of the finished quizzes on this phone. */
export async function getLocalQuizSummary(userId: string): Promise<QuizSummary> {
  const finished = (await quizOturumlariniGetir(userId)).filter(({ tamamlandiMi }) => tamamlandiMi);
  const total = (field: 'dogruSayisi' | 'yanlisSayisi' | 'kazanilanPuan') =>
    sum(finished.map((quiz) => quiz[field] || 0));
  const answers = total('dogruSayisi') + total('yanlisSayisi');
  return {
    toplamQuizSayisi: finished.length,
    toplamQuizPuani: total('kazanilanPuan'),
    saglikliGidaBilinciPuani: total('kazanilanPuan'),
    basariOrani: answers > 0 ? Math.round((total('dogruSayisi') / answers) * 100) : 0,
  };
}

/** The user's totals. The backend keeps no quizzes yet, so they are the phone's. */
export const kullaniciQuizOzetiniGetir = getLocalQuizSummary;
