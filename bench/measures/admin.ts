/*
 * Measures the lists of the two administration screens with many people in them, and typing in the
 * search of one. Each prepare step fills the database, makes a member with the needed role and
 * signs a phone in as that member. The measure then opens a new page on that phone, waits until
 * the app is usable, and calls the app's own navigation from inside the page. Functions given to
 * page.run work in the page, so they use only its globals and their arguments.
 */
import { keepCompany } from '../../server/companies/companies.ts';
import type { AccountRow } from '../../server/db/schema.ts';
import { createCrowd } from '../../tests/crowd.ts';
import { createMember, signIn } from '../../tests/servicePage.ts';
import { HOME_FIGURES, type Measure, type Place } from '../measuring.ts';

/**
 * Gives a new member a role on both sides: account goes into the database row, identity into the
 * user info stored on the phone. The page used for this is closed, but the phone is returned with
 * what was stored.
 */
async function signedInAs({ browser, url, db }: Place, account: Partial<AccountRow>, identity: object) {
  const member = await createMember(db);
  await db.updateTable('accounts').set(account).where('id', '=', member.id).execute();
  const phone = await browser.newPhone();
  const page = await phone.openPage();
  const call = await page.services(url);
  await signIn(call, db, member);
  await call('setUserInfo', { ...member, ...identity });
  await page.goTo(url);
  // Ready resolves only when a service worker is active, so the page that is measured later does
  // not have to wait for one.
  await page.until(() => navigator.serviceWorker?.ready.then(() => true));
  await page.close();
  return { phone, member };
}

async function asAdministrator(place: Place) {
  const crowd = place.db.selectFrom('accounts').select('id').where('name', '=', 'Member 10000');
  // The crowd is made once for a database: if its Member 10000 is found, later preparations reuse
  // it instead of adding another 10,000.
  if (!(await crowd.executeTakeFirst())) await createCrowd(place.db, 10_000);
  return signedInAs(place, { role: 'admin' }, { role: 'admin' });
}

async function asManager(place: Place) {
  const contact = { yetkili_ad_soyad: 'Ece', yetkili_email: 'ece@firma.example', yetkili_telefon: '212' };
  const company = { ...contact, sirket_adi: 'Firma', vergi_no: '', adres: 'Sokak 1', calisan_sayisi: 2000 };
  const companyId = await keepCompany(place.db, company, new Date().toISOString());
  // Each preparation makes a new company with its own 2,000 employees, so repeated ones do not
  // lengthen the list.
  await createCrowd(place.db, 2000, { companyId, companyRole: 'employee' });
  return signedInAs(
    place,
    { companyId, companyRole: 'manager' },
    { sirketId: companyId, userType: 'corporate_manager' },
  );
}

/** Milliseconds from opening a route until the sign is drawn. */
async function fromOpeningTo(route: string, sign: string): Promise<number> {
  const screen = document.querySelector('[data-screen]:not([inert])') as HTMLElement;
  // biome-ignore lint/suspicious/noExplicitAny: React's fiber of the element, which leads to the navigation
  let fiber: any = Object.entries(screen).find(([key]) => key.startsWith('__reactFiber$'))?.[1];
  // Climbs from the screen's element through its React parents to the first one whose value prop
  // offers navigate. It relies on React's internal field names and throws if no parent has it.
  while (!fiber.memoizedProps?.value?.navigate) fiber = fiber.return;
  const start = performance.now();
  fiber.memoizedProps.value.navigate(route);
  // At least one frame passes before the sign is looked for.
  do await new Promise(requestAnimationFrame);
  while (!document.querySelector(sign));
  // The timeout runs after the frame callback has returned, which gives the browser the chance to
  // draw that frame first.
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

/** Milliseconds from a letter to the next frame, for the slowest letter of a name. */
async function slowestLetter(): Promise<number> {
  // The insert command writes to whatever has the focus, so the search field must have it first.
  document.querySelector<HTMLElement>('input[inputmode="search"]')?.focus();
  let slowest = 0;
  for (const letter of 'member 97') {
    const start = performance.now();
    // Inserts as typing does, with input events, so React notices the change; setting the value by
    // script would not reach its handlers in the same way.
    document.execCommand('insertText', false, letter);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    slowest = Math.max(slowest, performance.now() - start);
    // Lets late work of this letter end outside the timing, so it is not charged to the next one.
    await new Promise((resolve) => setTimeout(resolve, 150));
  }
  return slowest;
}

/**
 * Builds a measure that opens a route and waits for the first item of its list. Without a further
 * step it gives the opening time; with one, it waits until the page is usable again and gives that
 * step's time instead.
 */
const onScreen =
  (route: string, list: string, then?: () => Promise<number>): Measure['measure'] =>
  async ({ url }, { phone }) => {
    const page = await phone.openPage(HOME_FIGURES);
    await page.goTo(url);
    await page.usable();
    const opening = await page.run(fromOpeningTo, route, `ul[aria-label="${list}"] li`);
    const ms = then ? await page.usable().then(() => page.run(then)) : opening;
    await page.close();
    return ms;
  };

export const measures: Measure[] = [
  {
    what: 'admin panel with 10,000 members, from opening to their list',
    ...{ atMost: 2000, unit: 'ms', runs: 3, prepare: asAdministrator },
    measure: onScreen('AdminPanel', 'Members'),
  },
  {
    what: 'admin panel with 10,000 members, slowest letter of a search',
    ...{ atMost: 100, unit: 'ms', runs: 3, prepare: asAdministrator },
    measure: onScreen('AdminPanel', 'Members', slowestLetter),
  },
  {
    what: 'company admin with 2,000 employees, from opening to their list',
    ...{ atMost: 2000, unit: 'ms', runs: 3, prepare: asManager },
    measure: onScreen('KurumsalPanel', 'Employees'),
  },
];
