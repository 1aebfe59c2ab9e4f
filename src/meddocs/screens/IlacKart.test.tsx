import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { textsReady } from '../../core/i18n/i18n.ts';
import { yeniIlacTaslagi } from '../../core/records/meddocs/documents.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { addDays } from '../../shared/days.ts';
import IlacKart from './IlacKart.tsx';

const today = getBusinessDayKey();
const medicine = { ...yeniIlacTaslagi('belge'), ilacAdi: 'Humalog', kullaniciOnayiGerekliMi: false };
const hatirlaticiPlani = { alarmTimes: [Date.now() + 86_400_000] } as MedicationRecord['hatirlaticiPlani'];
const newer = { ...medicine, id: 'newer', hatirlaticiPlani };

test.each([
  { why: 'was replaced today', fields: { ringsUntil: today }, advises: false },
  { why: 'was replaced long ago', fields: { ringsUntil: addDays(today, -9), aktifMi: false }, advises: false },
  { why: 'was stopped by the user', fields: { aktifMi: false }, advises: true },
  {
    why: 'was stopped before it is replaced',
    fields: { ringsUntil: addDays(today, 1), aktifMi: false },
    advises: true,
  },
])('a silent medicine that $why advises to delete the one that rings: $advises', async ({ fields, advises }) => {
  await textsReady();
  const ilac = { ...medicine, ...fields };
  await render(<IlacKart ilac={ilac} medicines={[ilac, newer]} />);
  await expect.element(page.getByText('No reminder')).toBeVisible();
  expect(page.getByText(/still rings through another entry/).elements()).toHaveLength(advises ? 1 : 0);
});
