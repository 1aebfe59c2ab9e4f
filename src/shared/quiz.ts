import { sum } from './numbers.ts';

export const QUIZ_LENGTH = 20;

/** Where a text's translations are: in the catalogues for a built-in one, by language code for an editor's. */
export interface Translatable {
  ceviriAnahtari?: string;
  yerelMetinler?: Record<string, string>;
}

export interface QuizOption extends Translatable {
  id: string;
  soruId: string;
  metin: string;
  dogruMu: boolean;
  /** Display position, 1 to 3. */
  siraNo: number;
}

interface BankItem {
  id: string;
  kategori: string;
  puan: number;
  aktifMi: boolean;
  aciklama: string;
  olusturmaTarihi: string;
  guncellemeTarihi: string;
}

export interface QuizQuestion extends BankItem, Translatable {
  soruMetni: string;
  zorluk: 'kolay' | 'orta' | 'zor';
  siklar: QuizOption[];
  aciklamaYerelMetinler?: Record<string, string>;
}

export interface QuizFood extends BankItem {
  ad: string;
  gorselUrl?: string;
}

export const setEtiketiniTemizle = (text: string) => text.replace(/\(set\s*\d+\)\s*$/i, '').trim();

/** Equal for copies of one question, whatever their "(Set 7)" label, case or spacing. */
export const soruTekrarAnahtari = ({ kategori, soruMetni }: QuizQuestion) =>
  `${kategori || 'genel'}:${setEtiketiniTemizle(soruMetni).replace(/\s+/g, ' ').toLocaleLowerCase('tr')}`;

export interface QuizSummary {
  kullaniciId: string;
  toplamQuizSayisi: number;
  toplamDogru: number;
  toplamYanlis: number;
  toplamQuizPuani: number;
  saglikliGidaBilinciPuani: number;
  /** 0 to 100. */
  basariOrani: number;
  sonQuizTarihi?: string;
}

export interface QuizCounts {
  dogruSayisi: number;
  yanlisSayisi: number;
  kazanilanPuan: number;
}

export const successRate = (correct: number, all: number) => (all > 0 ? Math.round((correct * 100) / all) : 0);

/** The totals of a user's finished quizzes, which come newest first. */
export function summarizeQuizzes(kullaniciId: string, quizzes: (QuizCounts & { bitisTarihi: string })[]): QuizSummary {
  const total = (field: keyof QuizCounts) => sum(quizzes.map((quiz) => quiz[field] || 0));
  const [toplamDogru, toplamYanlis, points] = [total('dogruSayisi'), total('yanlisSayisi'), total('kazanilanPuan')];
  return {
    kullaniciId,
    toplamQuizSayisi: quizzes.length,
    toplamDogru,
    toplamYanlis,
    toplamQuizPuani: points,
    saglikliGidaBilinciPuani: points,
    basariOrani: successRate(toplamDogru, toplamDogru + toplamYanlis),
    sonQuizTarihi: quizzes[0]?.bitisTarihi,
  };
}
