/*
 * Measures how fast the medicines screen opens with 26 stored prescriptions, the oldest 350 days
 * old. The app's own analysis makes the medicines of each document, so they have the form that the
 * screen expects.
 */
import { metindenIlaclariAyikla } from '../../src/meddocs/analysis/analysis.ts';
import { afterAYear, fromHome, fromTapTo, type Measure, type Place } from '../measuring.ts';

/**
 * The medicines are read from one copy, while each document keeps the text twenty times over as
 * its raw scan.
 */
const PRESCRIPTION = 'Largopen 500 mg 16 tablet\nS: 3x1 (7 gün)\nParol 500 mg tablet\nAğrı oldukça';

/** A prescription every second week. */
const aYearOfDocuments = (userId: string) =>
  Array.from({ length: 26 }, (_, index) => ({
    ...{ id: `belge-${index}`, userId, belgeTuru: 'recete', uri: '', dosyaAdi: `recete-${index}.pdf` },
    olusturmaTarihi: new Date(Date.now() - index * 14 * 86_400_000).toISOString(),
    ocrSonucu: { hamMetin: PRESCRIPTION.repeat(20) },
    ilaclar: metindenIlaclariAyikla(PRESCRIPTION, `belge-${index}`),
    hatirlaticilar: [],
  }));

/**
 * Adds the documents to a phone that already has a year of records. The member's id is needed for
 * them, so the year comes first, and the same phone is handed on to the measure.
 */
async function afterAYearOfPrescriptions(place: Place) {
  const used = await afterAYear(place, false);
  const page = await used.phone.openPage();
  const call = await page.services(place.url);
  await call('writeJSON', 'VE_BELGE_ILAC_MODULU_V1', aYearOfDocuments(used.member.id));
  await page.close();
  return used;
}

export const measures: Measure[] = [
  fromHome(
    'medicines screen with a year of prescriptions, from tap to cards',
    (page) => page.run(fromTapTo, 'Scan Prescription / Report', '[data-screen="ReceteRaporTara"] dd'),
    { prepare: afterAYearOfPrescriptions },
  ),
];
