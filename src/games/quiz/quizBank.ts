/*
 * Keeps the bank of quiz questions and the list of foods on the phone, with the server as their
 * source when it can be reached. Both lists come from mirroredList, which reads, refreshes and
 * edits one stored array. An edit changes the phone's copy first and is then sent to the server.
 * The exported functions are the methods of the two lists, with checks of the input added where an
 * item is saved.
 */
import { request } from '../../core/clients/request.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { QUIZ_FOODS, QUIZ_QUESTIONS } from '../../core/records/games/quizBank.ts';
import { quizEndpoint } from '../../core/records/games/quizSessions.ts';
import { createId, readOptionalJSON, type Slot, updateJSON, writeJSON } from '../../core/store/json.ts';
import { canUseRemoteData, inTime } from '../../core/sync/remote.ts';
import { logErrors } from '../../shared/async.ts';
import type { QuizFood, QuizOption, QuizQuestion } from '../../shared/quiz.ts';
import { builtInQuestions, QUIZ_SEED_FOODS } from '../../shared/quizSeed.ts';

/** A list that the server mirrors. Until the phone has stored one, the built-in items stand in. */
function mirroredList<Item extends QuizQuestion | QuizFood>(
  kind: 'soru' | 'gida',
  replyField: 'sorular' | 'gidalar',
  { key }: Slot<Item[]>,
  builtIn: () => Item[],
) {
  // An empty array counts as nothing stored, so the built-in items return in that case too.
  const orBuiltIn = (stored: unknown): Item[] => (Array.isArray(stored) && stored.length > 0 ? stored : builtIn());
  const read = async () => orBuiltIn(await readOptionalJSON(key));
  // The change starts from the built-in items when nothing is stored. Without that, the first edit
  // on a new phone would leave a list of just the edited item.
  const change = (next: (items: Item[]) => Item[]) => updateJSON<Item[]>(key, [], (stored) => next(orBuiltIn(stored)));
  /** Sent once and not retried. */
  const send = (action: string, body: object) =>
    logErrors('[Quiz] edit not sent:', request(quizEndpoint(`${kind}_${action}`), { method: 'POST', body }));

  async function fetchList(): Promise<void> {
    if (!(await canUseRemoteData())) return;
    const { ok, data } = await request<Record<string, unknown>>(quizEndpoint(`${kind}_listele`));
    // The stored list is replaced as a whole, and only by a good reply with an array in the
    // expected field. Any other reply leaves it as it was.
    if (ok && Array.isArray(data?.[replyField])) await writeJSON(key, data[replyField]);
  }

  return {
    read,
    // Reads from the store after the attempt to fetch, so the caller gets a list whether or not
    // the server answered.
    async readFresh() {
      await inTime(fetchList());
      return read();
    },
    /** Replaces the item with this id in place, or puts a new one first. */
    async save(input: Partial<Item>, build: (id: string, stored?: Item) => Partial<Item>): Promise<Item> {
      const now = new Date().toISOString();
      // Filled inside the change, because the id and the creation date depend on the item found in
      // the stored list at that moment.
      let saved = {} as Item;
      await change((items) => {
        const stored = items.find(({ id }) => id === input.id);
        const id = stored?.id ?? createId(kind);
        // Built from the input instead of the stored item, so fields not named here or in build,
        // such as ceviriAnahtari, do not carry over. Points that are not a number become 0, and an
        // item is active unless aktifMi is exactly false. The fields from build come last and win.
        saved = {
          id,
          puan: Number(input.puan) || 0,
          aktifMi: input.aktifMi !== false,
          aciklama: input.aciklama ?? '',
          olusturmaTarihi: stored?.olusturmaTarihi ?? now,
          guncellemeTarihi: now,
          ...build(id, stored),
        } as Item;
        // Comparing by identity works because stored was found in this same array.
        return stored ? items.map((item) => (item === stored ? saved : item)) : [saved, ...items];
      });
      // Sent after the local change, with the final id, so that phone and server know the item by
      // the same one.
      await send('kaydet', saved);
      return saved;
    },
    async setActive(id: string, aktifMi: boolean): Promise<void> {
      const guncellemeTarihi = new Date().toISOString();
      await change((items) => items.map((item) => (item.id === id ? { ...item, aktifMi, guncellemeTarihi } : item)));
      await send('pasif', { id, aktifMi });
    },
  };
}

/**
 * The built-in questions are made when a read needs them, so their texts are looked up then and
 * not while the module loads.
 */
const questions = mirroredList('soru', 'sorular', QUIZ_QUESTIONS, () => builtInQuestions((key) => i18n.t(key)));
const foods = mirroredList('gida', 'gidalar', QUIZ_FOODS, () => QUIZ_SEED_FOODS);

export const getLocalQuizQuestions = questions.read;
export const aktifSoruSayisiniGetir = async () => (await questions.read()).filter(({ aktifMi }) => aktifMi).length;

// The interface for an editor of the bank. The server takes edits from administrators only.

/** @public */
export const { readFresh: adminQuizSorulariniGetir, setActive: adminQuizSoruPasifEt } = questions;
/** @public */
export const { readFresh: adminGidaListesiniGetir, setActive: adminGidaPasifEt } = foods;
/** @public */
export const aktifGidalariGetir = async () => (await foods.readFresh()).filter(({ aktifMi }) => aktifMi);

/**
 * Callers give just the text and the right mark of each option. Ids and numbers are derived on
 * saving.
 */
type QuestionInput = Partial<Omit<QuizQuestion, 'siklar'>> & { siklar?: Pick<QuizOption, 'metin' | 'dogruMu'>[] };

/** @public */
export async function adminQuizSoruKaydet({ siklar = [], ...input }: QuestionInput): Promise<QuizQuestion> {
  // The checks run before anything is stored or sent, so a refused question leaves the bank
  // unchanged.
  const soruMetni = input.soruMetni?.trim();
  if (!soruMetni) throw new Error('Soru metni zorunludur.');
  if (siklar.length !== 3) throw new Error('Her soru tam 3 secenek icermelidir.');
  if (siklar.some(({ metin }) => !metin.trim())) throw new Error('3 sikin da metni girilmelidir.');
  if (siklar.filter(({ dogruMu }) => dogruMu).length !== 1) throw new Error('Tek bir dogru cevap secilmelidir.');
  // Options keep their ids by position, since saved answers refer to an option by id. A new
  // question with the id soru-x gets soru-x-sik-1 to soru-x-sik-3.
  return questions.save(input, (id, stored) => ({
    soruMetni,
    kategori: input.kategori || 'genel_beslenme',
    zorluk: input.zorluk || 'kolay',
    siklar: siklar.map(({ metin, dogruMu }, i) => ({
      id: stored?.siklar[i]?.id ?? `${id}-sik-${i + 1}`,
      soruId: id,
      metin: metin.trim(),
      dogruMu,
      siraNo: i + 1,
    })),
  }));
}

/** @public */
export async function adminGidaKaydet(input: Partial<QuizFood>): Promise<QuizFood> {
  // The name is the one required field, and a name of blanks counts as missing.
  const ad = input.ad?.trim();
  if (!ad) throw new Error('Gida adi zorunludur.');
  return foods.save(input, () => ({ ad, kategori: input.kategori || 'genel', gorselUrl: input.gorselUrl ?? '' }));
}
