import { type QuizCounts, type QuizSummary, successRate, summarizeQuizzes } from '../../../shared/quiz.ts';
import type { Dated } from '../../day/businessDay.ts';
import { longList } from '../../store/json.ts';
import { endpoint, fetchForUser, inTime } from '../../sync/remote.ts';
import {
  addRemoteRows,
  type DatedRow,
  declareRowList,
  isOwn,
  keepLeaving,
  newestFirst,
  readAllRows,
  readRows,
  sendingAs,
  withDay,
} from '../../sync/rowList.ts';
import { earnVelmoraScore } from '../daily/scoreLedger.ts';

export type { QuizSummary };

export interface QuizAnswer {
  id: string;
  oturumId: string;
  soruId: string;
  /** Empty when none was chosen. */
  secilenSikId: string;
  dogruMu: boolean;
  cevaplamaTarihi: string;
}

export interface QuizResult extends QuizCounts {
  toplamSoru: number;
  /** 0 to 100. */
  basariOrani: number;
  /** Stored in Turkish and never shown. */
  mesaj: string;
}

/** One finished quiz. */
export interface QuizSessionRecord extends QuizCounts, Dated {
  id: string;
  kullaniciId: string;
  soruIdListesi: string[];
  baslamaTarihi: string;
  bitisTarihi: string;
  tamamlandiMi: boolean;
  toplamSoru: number;
  cevaplar: QuizAnswer[];
  sonuc: QuizResult;
}

/** The owner is stored as `userId` alone: that is the field which changes when an account adopts the demo's rows. */
type StoredQuiz = Omit<QuizSessionRecord, 'kullaniciId'> & DatedRow;

export const quizEndpoint = (action: string) => endpoint('SaglikliGidaQuiz', action);

export const QUIZ_SESSIONS = declareRowList<StoredQuiz>({
  ...longList<StoredQuiz>('saglikli_gida_quiz_oturumlar_v1'),
  cap: 300,
  earlier: {
    ...longList<StoredQuiz>('VE_EARLIER_QUIZZES'),
    shorten: (quiz) => ({ ...quiz, soruIdListesi: [], cevaplar: [] }),
  },
  time: (quiz) => quiz.baslamaTarihi,
  dated: (quiz) => quiz.bitisTarihi,
  sending: sendingAs('quiz_session', ({ tamamlandiMi, sonuc, syncStatus, ...quiz }) => ({
    operation: 'create',
    dedupeKey: `quiz_session:${quiz.id}`,
    endpoint: quizEndpoint('quiz_sonucu_kaydet'),
    payload: { ...quiz, oturumId: quiz.id, kullaniciId: quiz.userId },
  })),
});

/** Stores the quiz, adds its points and queues it, in one write. Rejects, and changes nothing, when it is stored already. */
export async function saveQuizSession({ kullaniciId: userId, ...quiz }: QuizSessionRecord): Promise<void> {
  const row = withDay(QUIZ_SESSIONS, { ...quiz, userId, syncStatus: 'pending' });
  const points = row.kazanilanPuan;
  await keepLeaving(QUIZ_SESSIONS);
  await earnVelmoraScore<[StoredQuiz[]]>(userId, [QUIZ_SESSIONS], (stored) => {
    if (stored.some(({ id }) => id === row.id)) throw new Error('Bu quiz oturumu daha once tamamlanmis.');
    return {
      records: [[row, ...stored].slice(0, QUIZ_SESSIONS.cap)],
      award: { totalDelta: points, breakdown: { quiz: points }, source: 'healthy_food_quiz', syncToServer: true },
      sending: [QUIZ_SESSIONS.sending(row)],
    };
  });
}

/** The user's quizzes on this phone, newest first. */
export async function quizOturumlariniGetir(userId: string): Promise<QuizSessionRecord[]> {
  const own = (await readRows(QUIZ_SESSIONS)).filter(isOwn(userId));
  return newestFirst(own, (quiz) => quiz.baslamaTarihi).map((quiz) => ({ ...quiz, kullaniciId: userId }));
}

export const quizOturumuDetayiniGetir = async (userId: string, oturumId: string) =>
  (await quizOturumlariniGetir(userId)).find(({ id }) => id === oturumId) ?? null;

/** The totals of the quizzes on this phone. */
export const getLocalQuizSummary = async (userId: string) =>
  summarizeQuizzes(
    userId,
    newestFirst((await readAllRows(QUIZ_SESSIONS)).filter(isOwn(userId)), (quiz) => quiz.baslamaTarihi),
  );

/** The server's totals, unless it lacks quizzes that the phone has. */
export const fullerSummary = (local: QuizSummary, remote?: QuizSummary | null) =>
  remote?.kullaniciId === local.kullaniciId && remote.toplamQuizSayisi >= local.toplamQuizSayisi ? remote : local;

/** A quiz as it was sent. */
type SentQuiz = Omit<StoredQuiz, 'id' | 'tamamlandiMi' | 'sonuc'> & { oturumId: string };

function toStoredQuiz({ oturumId, ...quiz }: SentQuiz): StoredQuiz {
  const { toplamSoru, dogruSayisi, yanlisSayisi, kazanilanPuan } = quiz;
  const basariOrani = successRate(dogruSayisi, toplamSoru);
  const sonuc = { toplamSoru, dogruSayisi, yanlisSayisi, kazanilanPuan, basariOrani, mesaj: '' };
  return { ...quiz, id: oturumId, tamamlandiMi: true, sonuc, syncStatus: 'synced' };
}

async function fetchQuizzes(userId: string): Promise<void> {
  const path = quizEndpoint('quiz_listele');
  const reply = await fetchForUser<{ entries?: SentQuiz[] }>(userId, path, '[Quiz] quizzes not fetched:');
  await addRemoteRows(QUIZ_SESSIONS, userId, (reply?.entries ?? []).map(toStoredQuiz));
}

/**
 * The user's totals over all phones when the server answers soon, else this phone's. Quizzes that were finished on
 * another phone are fetched then.
 */
export async function kullaniciQuizOzetiniGetir(userId: string): Promise<QuizSummary> {
  const path = quizEndpoint('kullanici_ozeti_getir');
  const reply = await inTime(
    fetchForUser<{ ozet?: QuizSummary }>(userId, path, '[Quiz] totals not fetched:', { kullaniciId: userId }),
  );
  const local = await getLocalQuizSummary(userId);
  const wanted = Math.min(reply?.ozet?.toplamQuizSayisi ?? 0, QUIZ_SESSIONS.cap);
  if (local.toplamQuizSayisi < wanted) await inTime(fetchQuizzes(userId));
  return fullerSummary(local, reply?.ozet);
}
