import type { BrowserContext, BrowserContextOptions, Page } from 'playwright';
import { test as journey } from './journey.ts';
import { buildServices, type CallService, type Member, openServices, signIn } from './servicePage.ts';

export interface Phone {
  context: BrowserContext;
  /** The page that is open now. */
  page: Page;
  call: CallService;
  token: string;
  /** Closes the page, whatever it is doing, and opens another one. */
  reopen(): Promise<void>;
}

/** `openPhone` gives a member another phone, signed in. */
export const test = journey.extend<
  { openPhone: (member: Member, options?: BrowserContextOptions, time?: Date) => Promise<Phone> },
  { servicesFolder: string }
>({
  servicesFolder: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright wants the pattern
    async ({}, use) => {
      const { folder, remove } = await buildServices();
      await use(folder);
      await remove();
    },
    { scope: 'worker' },
  ],
  openPhone: async ({ browser, server, servicesFolder }, use) => {
    const contexts: BrowserContext[] = [];
    await use(async (member, options, time) => {
      const context = await browser.newContext(options);
      contexts.push(context);
      if (time) await context.clock.install({ time });
      // The services' route switches the browser's cache off. Without a network, code that is just being imported would be
      // lost, and the app offer to load itself anew, until its own service worker has all of it.
      const { setOffline } = context;
      context.setOffline = async (isOffline) => {
        const isInstalled = () => navigator.serviceWorker.controller !== null;
        if (isOffline) await Promise.all(context.pages().map((page) => page.waitForFunction(isInstalled)));
        await setOffline.call(context, isOffline);
      };
      const phone = { context } as Phone;
      phone.reopen = async () => {
        await phone.page?.close();
        phone.page = await context.newPage();
        phone.call = await openServices(phone.page, server.url, servicesFolder);
      };
      await phone.reopen();
      phone.token = await signIn(phone.call, server.db, member);
      return phone;
    });
    await Promise.all(contexts.map((context) => context.close()));
  },
});
