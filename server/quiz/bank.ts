import { z } from 'zod';
import { QUIZ_LENGTH, type QuizFood, type QuizQuestion, soruTekrarAnahtari } from '../../src/shared/quiz.ts';
import { builtInQuestions, QUIZ_SEED_FOODS } from '../../src/shared/quizSeed.ts';
import { type Db, withLock } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { flag, id, label, maybe, number, textUpTo, time } from '../http/shapes.ts';
import { type TextKey, translator } from '../i18n/texts.ts';

// The bank is the built-in questions and foods with the administrators' edits laid over them. Only edits are stored.

interface Items {
  soru: QuizQuestion;
  gida: QuizFood;
}
type Kind = keyof Items;

const inTurkish = translator('tr');
const BUILT_IN: { [K in Kind]: Items[K][] } = {
  soru: builtInQuestions((key) => inTurkish(key as TextKey)),
  gida: QUIZ_SEED_FOODS,
};

async function listItems<K extends Kind>(db: Db, kind: K): Promise<Items[K][]> {
  const rows = await db.selectFrom('quizBank').select(['id', 'data']).where('kind', '=', kind).orderBy('id').execute();
  const edited = new Set(rows.map((row) => row.id));
  return [...rows.map(({ data }) => JSON.parse(data)), ...BUILT_IN[kind].filter((item) => !edited.has(item.id))];
}

async function saveItem<K extends Kind>(db: Db, kind: K, item: Items[K]) {
  const data = JSON.stringify(item);
  await db
    .insertInto('quizBank')
    .values({ kind, id: item.id, data })
    .onConflict((known) => known.columns(['kind', 'id']).doUpdateSet({ data }))
    .execute();
  return { success: true };
}

/** A text of a built-in question keeps its translations for as long as it is not reworded. */
function withCatalogueKeys(edited: QuizQuestion): QuizQuestion {
  const original = BUILT_IN.soru.find((one) => one.id === edited.id);
  return {
    ...edited,
    ceviriAnahtari: original?.soruMetni === edited.soruMetni ? original.ceviriAnahtari : undefined,
    siklar: edited.siklar.map((option) => ({
      ...option,
      ceviriAnahtari: original?.siklar.find(({ metin }) => metin === option.metin)?.ceviriAnahtari,
    })),
  };
}

const sentence = textUpTo(500);
const wording = sentence.pipe(z.string().trim().min(1));
const byLanguage = maybe(z.record(z.string().max(10), sentence));
const item = {
  id,
  kategori: label,
  puan: number.min(0).max(100),
  aktifMi: flag,
  aciklama: sentence,
  olusturmaTarihi: time,
  guncellemeTarihi: time,
};
const option = z.object({ id, soruId: id, metin: wording, dogruMu: flag, siraNo: number, yerelMetinler: byLanguage });
const question = z.object({
  ...item,
  soruMetni: wording,
  zorluk: z.enum(['kolay', 'orta', 'zor']),
  siklar: z
    .array(option)
    .length(3)
    .refine((options) => options.filter(({ dogruMu }) => dogruMu).length === 1)
    .refine((options) => new Set(options.map((one) => one.id)).size === 3),
  yerelMetinler: byLanguage,
  aciklamaYerelMetinler: byLanguage,
});

const PATH = '/endpoints/SaglikliGidaQuiz.php?action=';

const setActiveCall = (kind: Kind) =>
  call(`POST ${PATH}${kind}_pasif`, {
    session: 'administrator',
    body: z.object({ id, aktifMi: flag }),
    answer: ({ db, body, now }) =>
      withLock(db, 'quiz bank', async (tx) => {
        const found = (await listItems(tx, kind)).find((one) => one.id === body.id);
        return found ? saveItem(tx, kind, { ...found, ...body, guncellemeTarihi: now }) : { success: true };
      }),
  });

export const quizBankCalls = [
  call(`GET ${PATH}soru_listele`, {
    session: 'none',
    answer: async ({ db }) => {
      const sorular = await listItems(db, 'soru');
      // Any list replaces the phone's bank, so one that cannot fill a quiz is not sent.
      const different = new Set(sorular.filter(({ aktifMi }) => aktifMi).map(soruTekrarAnahtari));
      return { success: true, sorular: different.size >= QUIZ_LENGTH ? sorular : undefined };
    },
  }),
  call(`GET ${PATH}gida_listele`, {
    session: 'none',
    answer: async ({ db }) => ({ success: true, gidalar: await listItems(db, 'gida') }),
  }),
  call(`POST ${PATH}soru_kaydet`, {
    session: 'administrator',
    body: question,
    answer: ({ db, body }) => saveItem(db, 'soru', withCatalogueKeys(body)),
  }),
  call(`POST ${PATH}gida_kaydet`, {
    session: 'administrator',
    body: z.object({ ...item, ad: wording, gorselUrl: maybe(sentence) }),
    answer: ({ db, body }) => saveItem(db, 'gida', body),
  }),
  setActiveCall('soru'),
  setActiveCall('gida'),
];
