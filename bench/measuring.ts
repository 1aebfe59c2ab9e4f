import type { Db } from '../server/db/database.ts';
import { createMember, type Member, signIn } from '../tests/servicePage.ts';
import type { Page, Phone, startBrowser } from './slowPhone.ts';
import { aYearOf } from './year.ts';

/** Where the measures are taken. */
export interface Place {
  browser: Awaited<ReturnType<typeof startBrowser>>;
  url: string;
  /** The store of the server. */
  db: Db;
}

export interface Measure {
  what: string;
  /** A time holds for a floor of 360 ms and scales with the floor of the run. */
  atMost: number;
  unit: 's' | 'ms' | 'kB';
  runs?: number;
  /** What all runs share. */
  prepare?: (place: Place) => Promise<Used>;
  measure: (place: Place, used: Used) => Promise<number>;
}

/** A phone on which the app has been used for a year. */
interface Used {
  phone: Phone;
  member: Member;
}

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] as number;

export const FIRST_SCREEN = '[data-screen="IlkEkran"] h2';
export const HOME_FIGURES = '[data-screen="AnaSayfaCanliEntegre"] dd';

export async function firstVisit({ browser, url }: Place, look: (page: Page) => Promise<number>): Promise<number> {
  const phone = await browser.newPhone();
  const page = await phone.openPage(FIRST_SCREEN);
  await page.goTo(url);
  const figure = await look(page);
  await phone.close();
  return figure;
}

/** Compressed bytes of the scripts and styles that had come when the first screen was there. */
export const codeFetched = () =>
  performance
    .getEntriesByType('resource')
    .filter((file) => /\.(js|css)$/.test(file.name) && file.startTime < noted.shownAt)
    .reduce((sum, file) => sum + (file as PerformanceResourceTiming).encodedBodySize, 0);

/** Everything that a year of daily use leaves, with the app's code there; signed in, or trying the demo. */
export async function afterAYear({ browser, url, db }: Place, isDemo: boolean): Promise<Used> {
  const member = isDemo ? { id: '0', name: 'Demo', email: '' } : await createMember(db);
  const phone = await browser.newPhone();
  const page = await phone.openPage();
  const call = await page.services(url);
  if (!isDemo) await signIn(call, db, member);
  for (const [key, value] of Object.entries(aYearOf(member.id))) await call('writeJSON', key, value);
  if (!isDemo) await call('refreshLatestWalk', member.id);
  await page.goTo(url);
  await page.until(() => navigator.serviceWorker?.ready.then(() => true));
  await page.until((sign) => document.querySelector(sign) !== null, isDemo ? FIRST_SCREEN : HOME_FIGURES);
  await page.close();
  return { phone, member };
}

/** Looks at something from the home screen, on a phone with a year of records whose start-up jobs have ended. */
export const fromHome = (
  what: string,
  look: (page: Page) => Promise<number>,
  options: Partial<Pick<Measure, 'atMost' | 'runs' | 'prepare'>> = {},
): Measure => ({
  what,
  atMost: 300,
  unit: 'ms',
  prepare: (place) => afterAYear(place, false),
  ...options,
  async measure({ url }, { phone }) {
    const page = await phone.openPage(HOME_FIGURES);
    await page.goTo(url);
    await page.settled();
    const figure = await look(page);
    await page.close();
    return figure;
  },
});

/** Waits for a card that home renders later. */
export const cardIsThere = (page: Page, title: string) =>
  page.until((text) => document.body.textContent.includes(text), title);

/** Milliseconds from a tap until the selector is rendered. */
export async function fromTapTo(button: string, sign: string): Promise<number> {
  const buttons = [...document.querySelectorAll<HTMLElement>('[data-screen]:not([inert]) button')];
  const start = performance.now();
  const tapped = buttons.find(({ ariaLabel, textContent }) => (ariaLabel ?? textContent).startsWith(button));
  if (!tapped) throw new Error(`There is no button "${button}".`);
  tapped.click();
  do await new Promise(requestAnimationFrame);
  while (!document.querySelector(sign));
  await new Promise((resolve) => setTimeout(resolve)); // that frame is painted
  return performance.now() - start;
}
