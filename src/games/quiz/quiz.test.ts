/*
 * Checks the quiz from the draw to the saved session, the editing of the bank and the translation
 * of editors' texts. The pure rules are called directly with chosen inputs. The other tests run
 * the real services over a store in memory, and startBackend supplies the server's replies and
 * records what was sent. Each test starts from the same stored bank with the network off, so the
 * order of the tests does not matter for the records.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { getLocalVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import { QUIZ_QUESTIONS } from '../../core/records/games/quizBank.ts';
import { kullaniciQuizOzetiniGetir, quizOturumlariniGetir } from '../../core/records/games/quizSessions.ts';
import { startBackend } from '../../core/records/testing.ts';
import { takeOverRecords } from '../../core/session/accountChange.ts';
import { writeJSON } from '../../core/store/json.ts';
import { getSyncQueue } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import type { QuizOption, QuizQuestion } from '../../shared/quiz.ts';
import { builtInQuestions } from '../../shared/quizSeed.ts';
import {
  adminQuizSoruKaydet,
  adminQuizSorulariniGetir,
  adminQuizSoruPasifEt,
  aktifSoruSayisiniGetir,
} from './quizBank.ts';
import { quizSonucuOlustur, quizSorulariniSec, resultBand, TooFewQuestions, yerelMetniCoz } from './quizRules.ts';
import { quizBaslat, quizSonucuKaydet } from './quizService.ts';
import { quizText, translateQuizTexts } from './quizTexts.ts';

// Hoisting puts the stub in place before the imports are evaluated, so modules that read location
// while loading find it.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * The translator returns the key itself, so the texts do not depend on a language. The bank holds
 * 40 active questions, twice the length of a quiz, and several tests below count on that.
 */
const bank = builtInQuestions((key) => key);
/**
 * Sorted, because draws come in random order and the tests care about which questions were drawn.
 */
const ids = (questions: QuizQuestion[]) => questions.map(({ id }) => id).sort();
/**
 * Maps each question to its right option, in the shape that the scoring takes.
 */
const rightAnswers = (questions: QuizQuestion[]) =>
  Object.fromEntries(questions.map(({ id, siklar }) => [id, String(siklar.find(({ dogruMu }) => dogruMu)?.id)]));

// A new store drops the records of the test before. The bank is stored explicitly so that reads
// return these key texts rather than the built-in ones in the interface language.
beforeEach(async () => {
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => false };
  await writeJSON(QUIZ_QUESTIONS.key, bank);
});

test('the least seen questions are drawn, never an inactive or malformed one, never a copy', () => {
  const draw = (questions: QuizQuestion[], seen = new Map()) => quizSorulariniSec(questions, seen, Math.random);
  // The first ten questions are unseen, the next ten seen once and the remaining twenty seen
  // twice, so a draw of 20 must take exactly the first twenty.
  const seen = new Map(bank.slice(10).map(({ id }, i) => [id, i < 10 ? 1 : 2]));
  expect(ids(draw(bank, seen))).toEqual(ids(bank.slice(0, 20)));

  const [first, ...others] = bank.slice(0, 20) as [QuizQuestion, ...QuizQuestion[]];
  // Exactly 20 questions go in, so a single unfit one leaves 19 and the draw must throw. Here it
  // is inactive, on the next line it has two options.
  expect(() => draw([{ ...first, aktifMi: false }, ...others])).toThrow(TooFewQuestions);
  expect(() => draw([{ ...first, siklar: first.siklar.slice(1) }, ...others])).toThrow(TooFewQuestions);
  // The copies differ from their originals in id and in the set label, so a comparison by id or by
  // raw text would not catch them.
  const copies = bank
    .slice(0, 10)
    .map((one) => ({ ...one, id: `copy-${one.id}`, soruMetni: `${one.soruMetni} (Set 7)` }));
  // 25 questions are eligible, which passes the minimum of 20, but ten are copies. The quiz is
  // shorter rather than repeating a question.
  expect(draw([...bank.slice(0, 15), ...copies])).toHaveLength(15);
});

test('options are shuffled and renumbered, and the right one stays right', () => {
  // A random source that returns 0 makes the shuffle predictable, and the count of 1 lets a bank
  // of one question pass. The numbers follow the new places while each id keeps its own right or
  // wrong mark.
  const [drawn] = quizSorulariniSec(bank.slice(0, 1), new Map(), () => 0, 1);
  expect(drawn?.siklar.map(({ id, siraNo, dogruMu }) => `${siraNo} ${id} ${dogruMu}`)).toEqual([
    '1 soru-1-sik-2 true',
    '2 soru-1-sik-3 false',
    '3 soru-1-sik-1 false',
  ]);
});

// 17 and 12 right land exactly on the limits of 85 and 60 percent, and 11 right falls just below
// the second.
test.each([
  [17, 85, 115, 'excellent'],
  [12, 60, 81, 'good'],
  [11, 55, 73, 'starting'],
  [0, 0, 0, 'starting'],
])('%i right of 20 are %i percent and %i points', (right, rate, points, band) => {
  const sorular = bank.slice(0, 20);
  // Question 20 gets a wrong answer and the others beyond the right ones get none, so both ways of
  // being wrong are counted.
  const answers = { 'soru-20': 'soru-20-sik-1', ...rightAnswers(sorular.slice(0, right)) };
  const { sonuc } = quizSonucuOlustur({ id: 'run', kullaniciId: '7', baslamaTarihi: '', sorular }, answers, '');
  expect(sonuc).toMatchObject({
    dogruSayisi: right,
    yanlisSayisi: 20 - right,
    basariOrani: rate,
    kazanilanPuan: points,
  });
  expect(resultBand(sonuc.basariOrani)).toBe(band);
});

// Both saves carry the same run id, which is how the second can be told from a new quiz.
test('a quiz saved twice at once pays once, and the next one asks the other questions', async () => {
  const run = await quizBaslat('7');
  const save = () => quizSonucuKaydet(run, rightAnswers(run.sorular));
  const outcomes = await Promise.allSettled([save(), save()]);
  // Sorted, since it does not matter which of the two saves wins.
  expect(outcomes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const points = run.sorular.reduce((total, { puan }) => total + puan, 0);
  expect(await getLocalVelmoraScore('7')).toMatchObject({ lifetime: points, breakdown: { quiz: points } });
  // The first quiz took 20 of the 40 questions, so a second one that prefers unseen questions must
  // take the other 20. Together they make the whole bank.
  expect(ids([...run.sorular, ...(await quizBaslat('7')).sorular])).toEqual(ids(bank));
  expect(await quizOturumlariniGetir('8')).toEqual([]);
});

test("the demo's quiz is sent only once an account has taken it over, under that account", async () => {
  const queued = async () => (await getSyncQueue()).filter(({ entity }) => entity === 'quiz_session');
  // No answers are needed: an empty map scores every question as wrong and the quiz is still
  // saved.
  const { id } = await quizSonucuKaydet(await quizBaslat('0'), {});
  expect(await queued()).toEqual([]);
  await takeOverRecords('0', '7');
  // The queued payload must name the new account, not the demo user 0 under which the quiz was
  // played.
  expect(await queued()).toMatchObject([{ payload: { oturumId: id, kullaniciId: '7' } }]);
  expect(await quizOturumlariniGetir('7')).toMatchObject([{ id, kullaniciId: '7' }]);
});

// The server's count wins when it is ahead of the phone's and names this user. With 1 the phone's
// two quizzes win, and totals without a user id are ignored even at 5.
test.each([
  [{ kullaniciId: '7', toplamQuizSayisi: 5 }, 5],
  [{ kullaniciId: '7', toplamQuizSayisi: 1 }, 2],
  [{ toplamQuizSayisi: 5 }, 2],
])("the server's totals %o beside two quizzes on the phone make %i", async (ozet, count) => {
  for (const _ of [1, 2]) await quizSonucuKaydet(await quizBaslat('7'), {});
  startBackend({ kullanici_ozeti_getir: { ozet } });
  expect((await kullaniciQuizOzetiniGetir('7')).toplamQuizSayisi).toBe(count);
});

test("the server's bank replaces the phone's, and stays when the server fails", async () => {
  startBackend({ soru_listele: { sorular: bank.slice(0, 25) } });
  // 25 differs from the 40 stored before each test, so the length shows which bank was read.
  expect(await adminQuizSorulariniGetir()).toHaveLength(25);
  startBackend({ soru_listele: 500 });
  // Still 25: a failed fetch leaves the last stored list in place and does not bring back the
  // built-in 40.
  expect(await adminQuizSorulariniGetir()).toHaveLength(25);
});

test('an edit keeps the ids, an unknown id makes a new question, and a faulty one is refused', async () => {
  const sent = startBackend();
  const first = bank[0] as QuizQuestion;
  const allRight = first.siklar.map((option) => ({ ...option, dogruMu: true }));
  await expect(adminQuizSoruKaydet({ ...first, siklar: allRight })).rejects.toThrow('Tek bir dogru');
  const edited = await adminQuizSoruKaydet({ ...first, soruMetni: ' Ne içmeli? ' });
  expect(edited).toMatchObject({ id: first.id, soruMetni: 'Ne içmeli?', olusturmaTarihi: first.olusturmaTarihi });
  // The edited question loses its catalogue key, otherwise the old catalogue text would be shown
  // in place of the new wording.
  expect(edited.ceviriAnahtari).toBeUndefined();
  const added = await adminQuizSoruKaydet({ ...first, id: 'unknown' });
  expect(await aktifSoruSayisiniGetir()).toBe(41);
  await adminQuizSoruPasifEt(added.id, false);
  expect(await aktifSoruSayisiniGetir()).toBe(40);
  // The refused edit is absent, so validation comes before sending. The others arrive in order:
  // the edit, the new question and its deactivation.
  expect(sent.filter(({ path }) => path.includes('soru_')).map(({ body }) => body.id)).toEqual([
    first.id,
    added.id,
    added.id,
  ]);
});

test("an editor's text shows in the language, else in English; Turkish is the stored text", () => {
  const text = { yerelMetinler: { en: 'Water', pt: 'Água' } };
  // pt-BR has no text of its own and falls back to pt, de falls back to English, and tr skips the
  // English text for the stored one.
  expect(['pt-BR', 'de', 'tr'].map((code) => yerelMetniCoz('Su', text, code))).toEqual(['Água', 'Water', 'Su']);
});

test("an editor's text that lacks the language is translated on the web", async () => {
  // The built-in question goes along to show that texts found in the catalogue are not sent for
  // translation.
  const [builtIn, other] = bank as [QuizQuestion, QuizQuestion];
  const water = { ...(other.siklar[0] as QuizOption), ceviriAnahtari: undefined, metin: 'Su' };
  const siklar = [{ ...water, yerelMetinler: { en: 'Water', de: 'Wasser' } }];
  const edited = { ...other, ceviriAnahtari: undefined, soruMetni: 'Ne?', yerelMetinler: { en: 'What?' }, siklar };
  const shown = () => [quizText('Ne?', edited), quizText('Su', siklar[0] ?? {})];
  await textsReady();
  await i18n.changeLanguage('de');
  const sent = startBackend({ translate_a: [[['Was?']]] });
  // Before the translation the prompt falls back to English, while the option already has a German
  // text.
  expect(shown()).toEqual(['What?', 'Wasser']);
  await translateQuizTexts([builtIn, edited]);
  expect(shown()).toEqual(['Was?', 'Wasser']);
  // Of all the texts passed in, the prompt alone lacked German, hence one request.
  expect(sent).toHaveLength(1);
});
