import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { chromium, type Page } from 'playwright';
import { createApp } from '../../server/app.ts';
import { readSettings } from '../../server/settings.ts';
import { metindenIlaclariAyikla } from '../../src/meddocs/analysis/analysis.ts';
import { field, pick } from '../../tests/documents.ts';
import { findChromium } from '../../tests/findChromium.ts';
import { openRoute, startDemo } from '../../tests/journey.ts';
import { press } from '../../tests/screens.ts';

interface Truth {
  photos: { files: string[]; text: string };
  texts: { text: string; medicines: object[] }[];
}

const MOST_WRONG = 0.03;
const MOST_SECONDS = 5;

const medicinesIn = (text: string) =>
  metindenIlaclariAyikla(text).map((ilac) => ({
    name: ilac.ilacAdi,
    dose: ilac.doz ?? null,
    unit: ilac.dozBirimi ?? null,
    frequency: ilac.kullanimSikligi,
    timesADay: ilac.saatler.length,
    meal: ilac.acTokDurumu,
  }));

/** The Levenshtein distance as a share of the truth. Any run of white space counts as one blank. */
function wrongShare(read: string, truth: string): number {
  const [a = '', b = ''] = [read, truth].map((text) => text.replace(/\s+/g, ' '));
  let row = Array.from({ length: b.length + 1 }, (_, j) => j);
  for (const [i, letter] of [...a].entries()) {
    const next = [i + 1];
    for (let j = 0; j < b.length; j++) {
      next.push(Math.min(Number(row[j + 1]) + 1, Number(next[j]) + 1, Number(row[j]) + Number(letter !== b[j])));
    }
    row = next;
  }
  return Number(row.at(-1)) / b.length;
}

async function readPhoto(page: Page, folder: string, name: string) {
  await openRoute(page, 'ReceteRaporTara');
  await pick(page, { name, mimeType: 'image/jpeg', buffer: await readFile(join(folder, name)) });
  await press(page, 'Start OCR');
  const start = performance.now();
  const text = await field(page, 'OCR Text').inputValue({ timeout: 60_000 });
  return { text, seconds: (performance.now() - start) / 1000 };
}

/** Through the screens of the built app. */
async function playPhotos(folder: string, { files, text: truth }: Truth['photos']): Promise<boolean> {
  const dataFolder = await mkdtemp(join(tmpdir(), 'velmora-recordings-'));
  const { app } = await createApp({ ...readSettings({}), dataFolder });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const baseURL = await app.listen({ host: '127.0.0.1', port: 0 });
    const page = await browser.newPage({ baseURL, locale: 'en-US', permissions: ['notifications'] });
    await startDemo(page);
    const wanted = medicinesIn(truth).map((one) => JSON.stringify(one));
    let isGood = true;
    for (const name of files) {
      const { text, seconds } = await readPhoto(page, folder, name);
      const found = medicinesIn(text).map((one) => JSON.stringify(one));
      const right = wanted.filter((one) => found.includes(one)).length;
      const wrong = wrongShare(text, truth);
      console.log(
        `${name}: ${right} of ${wanted.length} medicines, ${(wrong * 100).toFixed(1)} % wrong characters, ${seconds.toFixed(1)} s`,
      );
      if (found.join() !== wanted.join()) console.log(text, found);
      isGood &&= found.join() === wanted.join() && wrong <= MOST_WRONG && seconds < MOST_SECONDS;
    }
    return isGood;
  } finally {
    await browser.close();
    await app.close();
    await rm(dataFolder, { recursive: true });
  }
}

export default async function play(folder: string): Promise<boolean> {
  const { texts, photos }: Truth = JSON.parse(await readFile(join(folder, 'truth.json'), 'utf8'));
  const wrong = texts.filter(({ text, medicines }) => !isDeepStrictEqual(medicinesIn(text), medicines));
  for (const { text, medicines } of wrong) console.log(text, '\nread', medicinesIn(text), '\ntruth', medicines);
  console.log(`${texts.length - wrong.length} of ${texts.length} texts give their medicines`);
  return (await playPhotos(folder, photos)) && wrong.length === 0;
}
