import { expect, test } from 'vitest';
import type { QuizQuestion } from '../../src/shared/quiz.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
const at = (action: string) => `/endpoints/SaglikliGidaQuiz.php?action=${action}`;
const bank = async (): Promise<QuizQuestion[]> => (await server.phone().get(at('soru_listele'))).body.sorular;

test('a quiz counts once in the totals, which only its owner reads', async () => {
  const [{ id, post }, stranger] = [await server.member(), await server.member()];
  const totals = (ask = post) => ask(at('kullanici_ozeti_getir'), { kullaniciId: id });
  expect((await totals()).body.ozet).toBeUndefined();
  for (const [day, dogruSayisi] of [
    [25, 18],
    [24, 10],
    [25, 18],
  ] as const) {
    await post(at('quiz_sonucu_kaydet'), {
      ...{ oturumId: `quiz-${day}`, kullaniciId: id, soruIdListesi: ['unknown'], cevaplar: [] },
      ...{ baslamaTarihi: `2026-03-${day}T10:00:00.000Z`, bitisTarihi: `2026-03-${day}T10:05:00.000Z` },
      ...{ toplamSoru: 20, dogruSayisi, yanlisSayisi: 20 - dogruSayisi, kazanilanPuan: dogruSayisi * 5 },
    });
  }
  expect((await totals()).body.ozet).toEqual({
    ...{ kullaniciId: id, toplamQuizSayisi: 2, toplamDogru: 28, toplamYanlis: 12, basariOrani: 70 },
    ...{ toplamQuizPuani: 140, saglikliGidaBilinciPuani: 140, sonQuizTarihi: '2026-03-25T10:05:00.000Z' },
  });
  expect((await totals(stranger.post)).status).toBe(403);
});

test('only administrators edit the bank, and a bank too small for a quiz is not sent', async () => {
  const [member, admin] = [await server.member(), await server.member()];
  await server.db.updateTable('accounts').set({ role: 'admin' }).where('id', '=', admin.id).execute();
  const builtIn = await bank();
  expect(builtIn).toHaveLength(40);
  expect(JSON.stringify(builtIn.map((one) => [one.soruMetni, one.siklar.map(({ metin }) => metin)]))).not.toContain(
    'app.',
  );

  const first = builtIn[0] as QuizQuestion;
  const reworded = { ...first, soruMetni: 'Ne içmeli?' };
  for (const action of ['soru_kaydet', 'soru_pasif', 'gida_kaydet', 'gida_pasif']) {
    expect((await member.post(at(action), reworded)).status).toBe(403);
  }
  const allRight = first.siklar.map((option) => ({ ...option, dogruMu: true }));
  expect((await admin.post(at('soru_kaydet'), { ...first, siklar: allRight })).status).toBe(400);
  await admin.post(at('soru_kaydet'), reworded);
  // The reworded prompt has lost its translations; the options keep theirs.
  expect((await bank()).filter(({ id }) => id === first.id)).toEqual([{ ...reworded, ceviriAnahtari: undefined }]);

  for (const { id } of [{ id: 'unknown' }, ...builtIn.slice(0, 20)]) {
    expect((await admin.post(at('soru_pasif'), { id, aktifMi: false })).status).toBe(200);
  }
  expect((await bank()).filter(({ aktifMi }) => aktifMi)).toHaveLength(20);
  await admin.post(at('soru_pasif'), { id: 'soru-40', aktifMi: false });
  expect(await bank()).toBeUndefined();
});
