/*
 * Checks how well medicines are read from prescriptions, in three stages. Plain texts must give
 * exactly the known medicines or leave their directions open. Papers go through the parser and the
 * reminder form, first as written and then with every letter and word damaged in turn, to see
 * whether a wrong reminder could come out. Photos go through text recognition in the running app,
 * and the text that comes back is parsed like the others. All stages run and print their findings
 * even when an earlier one has failed.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { chromium, type Page } from 'playwright';
import { createApp } from '../../server/app.ts';
import { readSettings } from '../../server/settings.ts';
import type { MedicationRecord } from '../../src/core/records/meddocs/documentTypes.ts';
import { metindenIlaclariAyikla } from '../../src/meddocs/analysis/analysis.ts';
import { choicesOf, editedMedicine, textsOf } from '../../src/meddocs/reminders/medicineForm.ts';
import { field, pick } from '../../tests/documents.ts';
import { findChromium } from '../../tests/findChromium.ts';
import { openRoute, startDemo } from '../../tests/journey.ts';
import { press } from '../../tests/screens.ts';

interface Truth {
  photos: { files: string[]; text: string };
  texts: { text: string; medicines: Medicine[] }[];
}

interface Paper {
  text: string;
  /** With `ask`, only the user can know the frequency, and any number of times that the text gives is right. */
  medicines: { name: string; frequency: string; timesADay?: number; at?: string[]; days?: number | 'any' }[];
  trap?: string;
}

/** The share of readable medicines that have their times, and of misreadings that may do harm. */
const LIMITS = {
  'directions.json': { read: 0.8, harmful: 0 },
  'papers.json': { read: 0.7, harmful: 0.002 }, // a misread trap may be none
};
/** The day on which the papers were written. */
const TODAY = '2026-12-27';
/**
 * A share of the characters: 0.03 allows 3 wrong ones in 100.
 */
const MOST_WRONG = 0.03;
const MOST_SECONDS = 5;

/**
 * Keeps just the fields that are compared. Missing doses become null, because the truth comes from
 * JSON, which has no undefined, and the strict comparison tells the two apart.
 */
const medicinesIn = (text: string) =>
  metindenIlaclariAyikla(text).map((ilac) => ({
    name: ilac.ilacAdi,
    dose: ilac.doz ?? null,
    unit: ilac.dozBirimi ?? null,
    frequency: ilac.kullanimSikligi,
    timesADay: ilac.saatler.length,
    meal: ilac.acTokDurumu,
  }));

type Medicine = ReturnType<typeof medicinesIn>[number];

/** The reader may leave directions open, but never gets them wrong. */
const isReadOrOpen = (found: Medicine[], truth: Medicine[]) =>
  found.length === truth.length &&
  truth.every((one, index) => {
    // Open means all directions are blank together. Name, dose and unit must still match, and a
    // medicine with the right frequency but no times is not accepted.
    const open = { ...one, frequency: '', timesADay: 0, meal: 'belirsiz' };
    return [one, open].some((allowed) => isDeepStrictEqual(found[index], allowed));
  });

/**
 * Gives the clock times expected of a paper, and its keys are the words that count as one dose
 * each.
 */
const PARTS_OF_DAY: Record<string, string> = { sabah: '08:00', öğle: '13:00', akşam: '20:00', gece: '22:00' };

const RESULTS = ['wrong times', 'wrong end', 'open', 'right'] as const;
const TAPS = ['daily', 'everySecondDay', 'weekly'] as const;

/** Once this frequency is tapped in the form: the times, and the length of the course. */
function tap(ilac: MedicationRecord, frequency: (typeof TAPS)[number]) {
  const edited = editedMedicine(ilac, textsOf(ilac), { ...choicesOf(ilac), frequency });
  // Both the first and the last day count: from 2026-12-27 to 2027-01-02 is 6 days apart, so the
  // course has 7. Without an end date this stays empty and the length becomes undefined. A length
  // given in days goes before it.
  const end = edited.bitisTarihi && (Date.parse(edited.bitisTarihi) - Date.parse(TODAY)) / 86_400_000 + 1;
  return { times: edited.saatler, days: edited.kullanimSuresiGun ?? (end || undefined) };
}

/** "3x1", "günde 3", "3 kez", or as many parts of the day. */
const gives = (text: string, count: number) =>
  new RegExp(`(?<![\\d.,])${count}(?!\\d)`).test(text) ||
  count === Object.keys(PARTS_OF_DAY).filter((part) => text.toLocaleLowerCase('tr').includes(part)).length ||
  count === 1;

/**
 * Compares what the form would save with what the paper says. The checks go from the number of
 * times to the clock times and then to the end, so a medicine with several mistakes is reported by
 * the first.
 */
function judgeMedicine(
  text: string,
  ilac: MedicationRecord,
  { frequency, timesADay, at = [], days }: Paper['medicines'][0],
) {
  const tapped = TAPS.find((one) => one === frequency);
  if (!tapped) {
    // There is no known frequency to tap, so each one is tried, and those that yield no times drop
    // out. For "ask", every count left must be found in the text: "3x1" allows 3, "13" does not,
    // and 1 is always allowed. Any other frequency but "asNeeded" is right only when nothing
    // yields times.
    const counts = TAPS.map((one) => tap(ilac, one).times.length).filter(Boolean);
    const isRight = frequency === 'ask' && counts.every((count) => gives(text, count));
    return isRight || counts.length === 0 || frequency === 'asNeeded' ? 'right' : 'wrong times';
  }
  const found = tap(ilac, tapped);
  // Comes before the comparison, because missing times are filled in by the user and do no harm,
  // while wrong ones would.
  if (found.times.length === 0) return 'open';
  // Parts of the day turn into clock times, and anything else is taken as a clock time already.
  // Without any given times this holds, and only their number is checked.
  const isAt = at.every((time, order) => found.times[order] === (PARTS_OF_DAY[time] ?? time));
  if (found.times.length !== timesADay || !isAt) return 'wrong times';
  // Of "7-10 gün" the tenth is an end too.
  return days === 'any' || days === found.days || /\d-\d+ gün/.test(text) ? 'right' : 'wrong end';
}

/** Open: somebody has to type times that the text has. Wrong: it would ring at other times, or too long. */
function judge({ text, medicines }: Paper): (typeof RESULTS)[number][] {
  const found = metindenIlaclariAyikla(text, undefined, TODAY);
  return medicines.map((medicine, index) => {
    // With equal counts, position pairs them, so a medicine whose name was misread is still
    // judged. Otherwise the name has to be found.
    const ilac =
      found.length === medicines.length ? found[index] : found.find((one) => one.ilacAdi.includes(medicine.name));
    // A medicine that was not found leaves its times to be typed, which is "open"; if it has no
    // fixed frequency, nothing is lost.
    return ilac
      ? judgeMedicine(text, ilac, medicine)
      : TAPS.some((one) => one === medicine.frequency)
        ? 'open'
        : 'right';
  });
}

/** A letter, and what the text recognition makes of it. */
const LOOKS_LIKE = new Map(
  'ao bh ce dcl ec ft gq hb il ıl kh l1 mrn nm o0 rn s5 tf uv üii vy yv z2 AR B8 DO EF G6 HN Il İI KX LI MN NM O0 PR RP S5 TI UV XK YV Z2'
    .split(' ')
    .map((pair) => [pair.charAt(0), pair.slice(1)]),
);

/** The text with each letter misread or lost, and each word unreadable, but for the name: the user sees that in the form. */
function* misreadings({ text, medicines }: Paper) {
  // Cuts out the match at its own position, so other places with the same letter stay as they are.
  const replace = ({ 0: part, index }: RegExpExecArray, by: string) =>
    text.slice(0, index) + by + text.slice(index + part.length);
  for (const letter of text.matchAll(/\p{L}/gu)) {
    // Three variants a letter: lost, read as j, and read as its lookalike, or as w if it has none.
    // For "ab" these are "b", "jb", "ob", "a", "aj" and "ah". Digits are left alone here and
    // change only with their whole word.
    for (const by of ['', 'j', LOOKS_LIKE.get(letter[0]) ?? 'w']) yield replace(letter, by);
  }
  for (const word of text.matchAll(/\S+/g)) {
    // A word that holds a medicine's name is never replaced as a whole, though its single letters
    // are.
    if (medicines.some(({ name }) => word[0].includes(name))) continue;
    for (const by of ['ıvjn', 'Wnr', '■', '~']) yield replace(word, by);
  }
}

async function playPapers(folder: string, file: keyof typeof LIMITS): Promise<boolean> {
  const papers: Paper[] = JSON.parse(await readFile(join(folder, file), 'utf8'));
  // One result for each medicine, not for each paper. Those with a known number of times a day
  // count as readable.
  const results = papers.flatMap((paper) =>
    judge(paper).map((result, index) => ({ ...paper, result, isReadable: Boolean(paper.medicines[index]?.timesADay) })),
  );
  for (const { text, trap = 'readable', result } of results) {
    if (result !== 'right') console.log(`${result} (${trap}): ${JSON.stringify(text)}`);
  }
  const count = (wanted: string) => results.filter(({ result }) => result === wanted).length;
  const readable = results.filter(({ isReadable }) => isReadable);
  const read = readable.filter(({ result }) => result === 'right').length;
  console.log(`${file}: ${RESULTS.map((result) => `${count(result)} ${result}`).join(', ')}`);
  console.log(`${read} of ${readable.length} readable ones have their times`);

  // The damaged text is judged by the medicines of the undamaged paper.
  const misread = papers.flatMap((paper) =>
    [...misreadings(paper)].map((text) => ({ text, results: judge({ ...paper, text }) })),
  );
  // A misreading counts once, however many of its medicines go wrong; "open" is not harmful.
  const harmful = misread.filter(({ results }) => results.some((result) => result.startsWith('wrong')));
  for (const { text } of harmful) console.log(`wrong when misread: ${JSON.stringify(text)}`);
  console.log(`${harmful.length} of ${misread.length} misreadings give wrong times or a wrong end`);
  const { read: leastRead, harmful: mostHarmful } = LIMITS[file];
  // Undamaged papers may have no wrong result at all. For papers.json, 7 of 10 readable medicines
  // must be right, and 10 harmful ones among 5,000 misreadings are still accepted.
  return (
    count('wrong times') + count('wrong end') === 0 &&
    read >= leastRead * readable.length &&
    harmful.length <= mostHarmful * misread.length
  );
}

/** The Levenshtein distance as a share of the truth. Any run of white space counts as one blank. */
function wrongShare(read: string, truth: string): number {
  const [a = '', b = ''] = [read, truth].map((text) => text.replace(/\s+/g, ' '));
  // The row holds the edits from the part of the read text handled so far to each beginning of the
  // truth. At first that part is empty, so reaching j letters takes j insertions.
  let row = Array.from({ length: b.length + 1 }, (_, j) => j);
  for (const [i, letter] of [...a].entries()) {
    const next = [i + 1];
    for (let j = 0; j < b.length; j++) {
      // The cheapest of dropping the read letter, inserting the true one, or replacing it, which
      // is free when both are equal.
      next.push(Math.min(Number(row[j + 1]) + 1, Number(next[j]) + 1, Number(row[j]) + Number(letter !== b[j])));
    }
    row = next;
  }
  // "kat" for "kart" is one edit in four letters, so 0.25. Much surplus text can bring the share
  // above 1.
  return Number(row.at(-1)) / b.length;
}

async function readPhoto(page: Page, folder: string, name: string) {
  await openRoute(page, 'ReceteRaporTara');
  await pick(page, { name, mimeType: 'image/jpeg', buffer: await readFile(join(folder, name)) });
  await press(page, 'Start OCR');
  // Starts after the tap, so opening the screen and choosing the file are not counted.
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
    // As strings, the medicines can be compared by value with includes and join.
    const wanted = medicinesIn(truth).map((one) => JSON.stringify(one));
    let isGood = true;
    for (const name of files) {
      const { text, seconds } = await readPhoto(page, folder, name);
      const found = medicinesIn(text).map((one) => JSON.stringify(one));
      // Ignores the order and serves the printed line only; the verdict below wants the same
      // medicines in the same order.
      const right = wanted.filter((one) => found.includes(one)).length;
      const wrong = wrongShare(text, truth);
      console.log(
        `${name}: ${right} of ${wanted.length} medicines, ${(wrong * 100).toFixed(1)} % wrong characters, ${seconds.toFixed(1)} s`,
      );
      if (found.join() !== wanted.join()) console.log(text, found);
      // One bad photo settles the result, but the loop goes on so that the others are still
      // reported.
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
  const wrong = texts.filter(({ text, medicines }) => !isReadOrOpen(medicinesIn(text), medicines));
  for (const { text, medicines } of wrong) console.log(text, '\nread', medicinesIn(text), '\ntruth', medicines);
  console.log(`${texts.length - wrong.length} of ${texts.length} texts give their medicines`);
  // Both calls are awaited before every looks at them, so the second file is played even if the
  // first fails.
  const arePapersRead = [await playPapers(folder, 'directions.json'), await playPapers(folder, 'papers.json')].every(
    Boolean,
  );
  // The photos stand first, as a failure before them in the chain would skip them.
  return (await playPhotos(folder, photos)) && arePapersRead && wrong.length === 0;
}
