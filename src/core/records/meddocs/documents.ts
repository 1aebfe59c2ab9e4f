import { type PickedDocument, phone } from '../../../phone/index.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { getUserInfo } from '../../session/session.ts';
import { declareKey } from '../../store/declarations.ts';
import { createId, updateJSON } from '../../store/json.ts';
import { everybodysRows } from '../../store/owners.ts';
import type { DocumentRecord, DocumentType, MedicationRecord, MedicationReminder, OcrResult } from './documentTypes.ts';

/** All users' documents in one list. It is never sent, so a purge would lose the only copy. */
export const DOCUMENTS = declareKey({
  key: 'VE_BELGE_ILAC_MODULU_V1',
  // Whoever scanned a prescription in the demo is still reminded of its medicines after signing up.
  atAccountChange: everybodysRows,
});

const resolveBelgeUserId = async () => String((await getUserInfo()).id ?? '').trim() || '0';

const ownerOf = (row: DocumentRecord) => String(row.userId ?? '').trim();

const rowsOf = (stored: unknown): DocumentRecord[] =>
  Array.isArray(stored) ? stored.filter((row) => typeof row === 'object' && row !== null) : [];

/** Gives rows without an owner to this user. */
const claimed = (rows: DocumentRecord[], userId: string) =>
  rows.map((row) => ({ ...row, userId: ownerOf(row) || userId }));

const changeAll = (userId: string, change: (rows: DocumentRecord[]) => DocumentRecord[]) =>
  updateJSON<DocumentRecord[]>(DOCUMENTS, [], (stored) => change(claimed(rowsOf(stored), userId)));

/** Rejects when the store cannot be read: "no medicines" would be untrue, and would silence their alarms. */
async function readAll(): Promise<DocumentRecord[]> {
  const text = await phone.store.get(DOCUMENTS);
  try {
    return rowsOf(JSON.parse(text || '[]'));
  } catch {
    return []; // the next write sets the damaged text aside
  }
}

/** The current user's documents, deleted ones included, newest first. */
export async function belgeKayitlariniGetir(): Promise<DocumentRecord[]> {
  const [stored, userId] = await Promise.all([readAll(), resolveBelgeUserId()]);
  const rows = stored.every(ownerOf) ? claimed(stored, userId) : await changeAll(userId, (all) => all);
  return rows
    .filter((row) => row.userId === userId)
    .sort((a, b) => Number(a.olusturmaTarihi < b.olusturmaTarihi) - Number(a.olusturmaTarihi > b.olusturmaTarihi));
}

export const aktifBelgeKayitlariniGetir = async () =>
  (await belgeKayitlariniGetir()).filter((row) => !row.belgeSilindiMi);

export const belgeKaydiGetir = async (id: string | undefined) =>
  (await belgeKayitlariniGetir()).find((row) => row.id === id) ?? null;

/** The medicines that a user of this phone has, by name. */
export async function getMedicineNames(userId: string): Promise<string[]> {
  const own = (await readAll()).filter((row) => (ownerOf(row) || '0') === userId);
  return [...new Set(own.flatMap(({ ilaclar }) => ilaclar.map(({ ilacAdi }) => ilacAdi.trim())))].filter(Boolean);
}

/** When the medicine rings next, in epoch ms; undefined for one without a reminder. */
export const nextAlarmOf = ({ hatirlaticiPlani: plan }: MedicationRecord) =>
  plan?.alarmTimes.find((at) => at > Date.now());

/** The alarm ids of every user of this phone, who all share one alarm table. */
export const getTakenAlarmIds = async () =>
  new Set((await readAll()).flatMap((row) => row.ilaclar ?? []).flatMap((ilac) => ilac.bildirimIdleri ?? []));

export async function belgeTaslagiOlustur(picked: PickedDocument): Promise<DocumentRecord> {
  const { uri, dosyaAdi, mimeType, kaynak } = picked;
  const userId = await resolveBelgeUserId();
  const now = new Date().toISOString();
  const record: DocumentRecord = {
    ...{ id: createId('belge'), userId, belgeTuru: 'belirsiz', kaynak, uri, dosyaAdi, mimeType },
    onizlemeUri: mimeType.startsWith('image/') ? uri : undefined,
    ...{ olusturmaTarihi: now, guncellemeTarihi: now, analizDurumu: 'ocr_bekliyor', ilaclar: [], hatirlaticilar: [] },
  };
  await changeAll(userId, (rows) => [record, ...rows]);
  return record;
}

/** Returns the changed document, or null when the current user has none with this id. */
export async function belgeKaydiGuncelle(
  id: string | undefined,
  change: (record: DocumentRecord) => DocumentRecord,
): Promise<DocumentRecord | null> {
  const userId = await resolveBelgeUserId();
  const isMeant = (row: DocumentRecord) => row.id === id && row.userId === userId;
  const guncellemeTarihi = new Date().toISOString();
  const rows = await changeAll(userId, (all) =>
    all.map((row) => (isMeant(row) ? { ...change(row), userId, guncellemeTarihi } : row)),
  );
  return rows.find(isMeant) ?? null;
}

export const belgeOcrSonucunuKaydet = (id: string, ocrSonucu: OcrResult) =>
  belgeKaydiGuncelle(id, (row) => ({ ...row, ocrSonucu, analizDurumu: 'ocr_tamamlandi', analizHatasi: undefined }));

export const belgeAnalizHatasiKaydet = (id: string, analizHatasi: string) =>
  belgeKaydiGuncelle(id, (row) => ({ ...row, analizDurumu: 'hata', analizHatasi }));

export const belgeIlaclariniKaydet = (
  id: string,
  ilaclar: MedicationRecord[],
  belgeTuru: DocumentType = 'belirsiz',
  belgeOzeti?: string,
) => belgeKaydiGuncelle(id, (row) => ({ ...row, ilaclar, belgeTuru, belgeOzeti, analizDurumu: 'analiz_tamamlandi' }));

/** Replaces the medicine with the same id in place, or appends it. */
export const belgeIlacKaydiniGuncelle = (id: string | undefined, ilac: MedicationRecord) =>
  belgeKaydiGuncelle(id, (row) => {
    const index = row.ilaclar.findIndex((one) => one.id === ilac.id);
    return { ...row, ilaclar: index < 0 ? [...row.ilaclar, ilac] : row.ilaclar.with(index, ilac) };
  });

export const belgeHatirlaticilariniKaydet = (
  id: string,
  ilacId: string,
  ilac: MedicationRecord,
  reminder: MedicationReminder,
) =>
  belgeKaydiGuncelle(id, (row) => ({
    ...row,
    ilaclar: row.ilaclar.map((one) => (one.id === ilacId ? ilac : one)),
    hatirlaticilar: [...row.hatirlaticilar.filter((one) => one.ilacId !== ilacId), reminder],
  }));

export const belgeIlaciniSil = (id: string, ilacId: string) =>
  belgeKaydiGuncelle(id, (row) => ({
    ...row,
    ilaclar: row.ilaclar.filter((one) => one.id !== ilacId),
    hatirlaticilar: row.hatirlaticilar.filter((one) => one.ilacId !== ilacId),
  }));

/** Deletes the file and flags the row. Its medicines and their alarms stay. */
export async function belgeKaydiniSil(id: string): Promise<DocumentRecord | null> {
  const uri = (await belgeKaydiGetir(id))?.uri;
  if (uri) await phone.files.remove(uri); // first: the row is the only thing that knows the file
  const deleted = { belgeSilindiMi: true, belgeSilinmeTarihi: new Date().toISOString() } as const;
  return belgeKaydiGuncelle(id, (row) => ({ ...row, ...deleted, uri: '', onizlemeUri: undefined }));
}

/** A medicine to fill in by hand. It is not stored. */
export const yeniIlacTaslagi = (belgeId: string): MedicationRecord => ({
  id: createId('ilac'),
  belgeId,
  ilacAdi: '',
  doz: '',
  dozBirimi: 'mg',
  kullanimSikligi: 'Gunluk 1 kez',
  kullanimZamanlari: ['09:00'],
  saatler: ['09:00'],
  baslangicTarihi: getBusinessDayKey(),
  acTokDurumu: 'belirsiz',
  not: '',
  aktifMi: true,
  bildirimIdleri: [],
  kullaniciOnayiGerekliMi: true,
  confidenceSkoru: 1,
});
