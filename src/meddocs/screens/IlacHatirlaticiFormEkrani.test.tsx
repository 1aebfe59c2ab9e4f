import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { belgeKaydiGetir, belgeTaslagiOlustur, yeniIlacTaslagi } from '../../core/records/meddocs/documents.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { aNoticeBoard } from '../../device/testing.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { phoneIsFull } from '../../phone/testing.ts';
import { expectForEverybody, navigation, showScreen } from '../../ui/testing.tsx';
import IlacHatirlaticiFormEkrani from './IlacHatirlaticiFormEkrani.tsx';

const picked = { uri: 'file:///a.jpg', dosyaAdi: 'a.jpg', mimeType: 'image/jpeg', kaynak: 'galeri' };
let belgeId: string;
let board: ReturnType<typeof aNoticeBoard>;

beforeEach(async () => {
  navigation.goBack.mockClear();
  phone.store = memoryStore();
  phone.dialogs = { alert: vi.fn().mockResolvedValue(undefined) };
  board = aNoticeBoard();
  belgeId = (await belgeTaslagiOlustur(picked)).id;
});

function showDraft(fields: Partial<MedicationRecord>) {
  const taslakIlac = { ...yeniIlacTaslagi(belgeId), ilacAdi: 'Xanax', saatler: ['09:00'], ...fields };
  return showScreen(IlacHatirlaticiFormEkrani, { params: { belgeId, ilacId: taslakIlac.id, taslakIlac } });
}
const save = () => page.getByRole('button', { name: 'Save' }).click();
const stored = async () => (await belgeKaydiGetir(belgeId))?.ilaclar ?? [];
const lastDialog = () => vi.mocked(phone.dialogs.alert).mock.lastCall?.[0];

test('a dose that was hard to read is saved only once it is confirmed or corrected', async () => {
  await showDraft({ doz: '8.5', dozBirimi: 'mg', doubtfulFields: ['name', 'dose'] });
  const dose = page.getByRole('textbox', { name: 'Dose', exact: true });
  await expect.element(dose).toHaveAccessibleDescription(/Hard to read in the picture/);
  await expectForEverybody();
  await save();
  await expect.poll(lastDialog).toBe('Please confirm');
  await page.getByRole('button', { name: 'Medicine Name: It is correct' }).click();
  await save();
  expect(await stored()).toEqual([]);
  await dose.fill('0.5');
  await expect.element(page.getByText(/Hard to read/)).not.toBeInTheDocument();
  await save();
  await expect.poll(stored).toMatchObject([{ ilacAdi: 'Xanax', doz: '0.5', kullaniciOnayiGerekliMi: false }]);
  expect((await stored())[0]?.doubtfulFields).toBeUndefined();
});

test('a draft from paper asks how often, and keeps the times that the user has typed', async () => {
  const paper = { heading: 'STOP', not: 'Xanax 0,5 mg 2x1', saatler: ['09:00', '21:00'], confidenceSkoru: 0.78 };
  await showDraft(paper);
  const times = page.getByRole('textbox', { name: 'Times' });
  const tap = (name: string) => page.getByRole('button', { name }).click();
  await expect.element(page.getByRole('blockquote')).toHaveTextContent('STOPXanax 0,5 mg 2x1');
  await expect.element(page.getByText(/Nothing rings until/)).toBeVisible();
  await expect.element(times).toHaveValue('');
  await expectForEverybody();
  await tap('Every day');
  await expect.element(times).toHaveValue('09:00, 21:00');
  await expect.element(page.getByRole('button', { name: 'Morning' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading', { name: 'Next doses' })).toBeVisible();
  await tap('Once a week');
  await expect.element(times).toHaveAccessibleDescription(/does not make the times clear/);
  await times.fill('10:15');
  await tap('Every second day');
  await expect.element(times).toHaveValue('10:15');
  await tap('Other');
  await expect.element(page.getByRole('heading', { name: 'Next doses' })).not.toBeInTheDocument();
  await save();
  await expect.poll(stored).toMatchObject([{ kullanimSikligi: '', aktifMi: false, saatler: [] }]);
});

test('times that the paper leaves open are a tap each, and the last day is asked for', async () => {
  await showDraft({ not: 'Cipro 500 mg', saatler: [], confidenceSkoru: 0.52 });
  await expectForEverybody();
  const times = page.getByRole('textbox', { name: 'Times' });
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await tap('Every day');
  await tap('Evening');
  await tap('Morning');
  await expect.element(times).toHaveValue('08:00, 20:00');
  await times.fill('20.00 9:30');
  await expect.element(page.getByRole('button', { name: 'Evening' })).toHaveAttribute('aria-pressed', 'true');
  await tap('Evening');
  await expect.element(times).toHaveValue('09:30');
  await expect.element(times).toHaveAccessibleDescription(/does not make the times clear/);
  await expect.element(page.getByText(/Is there a last day/)).toBeVisible();
  await page.getByRole('textbox', { name: 'End Date' }).fill('31.12.2099');
  await expect.element(page.getByText(/Is there a last day/)).not.toBeInTheDocument();
  await save();
  await expect.poll(stored).toMatchObject([{ saatler: ['09:30'], bitisTarihi: '2099-12-31' }]);
});

test('a weekly medicine from a prescription asks for its day before it tells when it rings, and for how long', async () => {
  await showDraft({ kullanimSikligi: 'Haftalik' });
  await expect.element(page.getByText(/Choose the day/)).toBeVisible();
  await save();
  await expect.element(page.getByRole('button', { name: 'Mon' })).toHaveFocus();
  await page.getByRole('button', { name: 'Wed' }).click();
  await expect.element(page.getByRole('heading', { name: 'Next doses' })).toBeVisible();
  await expect.element(page.getByText('None', { exact: true })).toBeVisible();
});

test.each([
  {
    reason: /notifications are not allowed/,
    breakPhone() {
      board.isAllowed = false;
      phone.permissions.request = async () => 'denied';
    },
  },
  { reason: /No reminder lies in the future/, fields: { baslangicTarihi: '2020-01-01', bitisTarihi: '2020-01-05' } },
  {
    reason: /storage is full/,
    breakPhone() {
      phone.MedicationVoiceAlarm = { scheduleWithNotification: () => Promise.reject(phoneIsFull()) };
    },
  },
])(
  'a medicine that is stored without its reminder is said to be saved: $reason',
  async ({ reason, fields, breakPhone }) => {
    breakPhone?.();
    await showDraft({ kullaniciOnayiGerekliMi: false, ...fields });
    await save();
    await expect.poll(lastDialog).toBe('Saved');
    expect(vi.mocked(phone.dialogs.alert).mock.lastCall?.[1]).toMatch(reason);
    expect(navigation.goBack).toHaveBeenCalledOnce();
    expect(await stored()).toMatchObject([{ ilacAdi: 'Xanax', kullaniciOnayiGerekliMi: false, bildirimIdleri: [] }]);
  },
);

test('a course without a dose is not saved', async () => {
  await showDraft({});
  const end = page.getByRole('textbox', { name: 'End Date' });
  await end.fill('05.01.2020');
  await expect.element(page.getByText(/No reminder lies in the future/)).toBeVisible();
  await save();
  await expect.element(end).toHaveFocus();
  expect(await stored()).toEqual([]);
});

test('what is changed and typed back is not unsaved', async () => {
  const course = { kullaniciOnayiGerekliMi: false, kullanimSuresiGun: 7, baslangicTarihi: '2099-05-01' };
  await showDraft({ ...course, bitisTarihi: '2099-05-07', saatler: ['09:00', '21:00'] });
  const unsaved = page.getByText('Not saved yet.');
  await expect.element(unsaved).not.toBeInTheDocument();
  for (const { name, other, back } of [
    { name: 'Times', other: '08:00', back: '9.00 21:00' },
    { name: 'End Date', other: '2099-05-09', back: '07.05.2099' },
    { name: 'Start Date', other: '2099-05-02', back: '2099-05-01' },
  ]) {
    const field = page.getByRole('textbox', { name });
    await field.fill(other);
    await expect.element(unsaved).toBeVisible();
    await field.fill(back);
    await expect.element(unsaved).not.toBeInTheDocument();
  }
});
