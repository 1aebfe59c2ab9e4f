import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { Page } from 'playwright';
import { build } from 'vite';
import { firstTexts } from '../build/firstTexts.ts';
import { createAccount } from '../server/accounts/accounts.ts';
import { openSession } from '../server/accounts/sessions.ts';
import type { Db } from '../server/db/database.ts';
import { ownerInTest } from '../server/testing/ownerInTest.ts';
import type * as services from './services.ts';

// A page that calls the app's services without its screens: for what must hold whatever the screens look like.

type Services = typeof services;
type Name = { [N in keyof Services]: Services[N] extends (...values: never[]) => unknown ? N : never }[keyof Services];
export type CallService = <N extends Name>(
  name: N,
  ...values: Parameters<Services[N]>
) => Promise<Awaited<ReturnType<Services[N]>>>;

const PAGE = '<!doctype html><script type="module" src="page.js"></script>';
const START = `import * as services from './services.js';
await services.ready;
window.callService = (name, values) => services[name](...values);`;

declare global {
  /** On the page that offers the services. */
  var callService: (name: string, values: unknown[]) => unknown;
}

/** Builds the services as the app's own code is built, and the page that offers them, into a folder of their own. */
export async function buildServices(into?: string) {
  const folder = into ?? (await mkdtemp(join(tmpdir(), 'velmora-services-')));
  await build({
    configFile: false,
    plugins: [firstTexts()],
    logLevel: 'error',
    publicDir: false,
    build: {
      outDir: folder,
      emptyOutDir: true,
      target: 'es2023',
      modulePreload: false,
      lib: { entry: join(import.meta.dirname, 'services.ts'), formats: ['es'], fileName: 'services' },
    },
  });
  await writeFile(join(folder, 'page.html'), PAGE);
  await writeFile(join(folder, 'page.js'), START);
  return { folder, remove: () => rm(folder, { recursive: true, force: true }) };
}

/** Opens the services at the app's own address, so that both share one store. */
export async function openServices(page: Page, url: string, folder: string): Promise<CallService> {
  await page.route(`${url}/services/**`, async (route) => {
    const name = basename(new URL(route.request().url()).pathname);
    const contentType = name.endsWith('.html') ? 'text/html' : 'text/javascript';
    await route.fulfill({ contentType, body: await readFile(join(folder, name)) });
  });
  await page.goto(`${url}/services/page.html`);
  await page.waitForFunction(() => 'callService' in globalThis);
  return (name, ...values) =>
    page.evaluate(([called, given]) => callService(called, given), [name, values] as [string, unknown[]]) as never;
}

export interface Member {
  id: string;
  name: string;
  email: string;
}

export async function createMember(db: Db, name = 'Deniz') {
  const email = `${Math.random().toString(36).slice(2)}@example.com`;
  return { id: ownerInTest(await createAccount(db, { name, email })), name, email } satisfies Member;
}

/** Leaves the phone as a sign-in does. Returns the session's token. */
export async function signIn(call: CallService, db: Db, { id, name, email }: Member): Promise<string> {
  const token = await openSession(db, id);
  await call('setUserInfo', { id, name, email });
  await call('writeSessionKeys', [
    ['user-token', token],
    ['userToken', token],
    ['userId', id],
    ['userEmail', email],
    ['userName', name],
  ]);
  return token;
}
