import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { belgeKaydiGetir, belgeOcrSonucunuKaydet, belgeTaslagiOlustur } from '../../core/records/meddocs/documents.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { navigation, showScreen } from '../../ui/testing.tsx';
import BelgeOnizlemeEkrani from './BelgeOnizlemeEkrani.tsx';

test('a text that was corrected a moment ago is shown, and not read anew', async () => {
  phone.store = memoryStore();
  const read = async () => ({ text: 'Xanax O5', pageCount: 1 });
  phone.VelmoraDocumentModule = { ...phone.VelmoraDocumentModule, belgeOcrCalistir: read } as never;
  const picked = { uri: 'file:///a.pdf', dosyaAdi: 'a.pdf', mimeType: 'application/pdf', kaynak: 'dosya' };
  const { id } = await belgeTaslagiOlustur(picked);
  await showScreen(BelgeOnizlemeEkrani, { params: { belgeId: id } });
  const start = page.getByRole('button', { name: 'Start OCR' });
  await expect.element(start).toBeVisible();
  const text = { hamMetin: 'Xanax O5', dil: 'tr', olusturmaTarihi: '2026-05-04T10:00:00Z', karakterSayisi: 8 };
  await belgeOcrSonucunuKaydet(id, { ...text, duzenlenmisMetin: 'Xanax 0.5' });
  (start.element() as HTMLElement).click(); // before the screen has rendered it
  await expect.poll(() => navigation.navigate.mock.calls).toEqual([['OcrSonucu', { belgeId: id }]]);
  expect((await belgeKaydiGetir(id))?.ocrSonucu?.duzenlenmisMetin).toBe('Xanax 0.5');
});
