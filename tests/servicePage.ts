import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { Page } from 'playwright';
import { build } from 'vite';
import { createAccount } from '../server/accounts/accounts.ts';
import { openSession } from '../server/accounts/sessions.ts';
import type { Db } from '../server/db/database.ts';
import type * as services from './services.ts';

// A page that calls the app's services without its screens: for what must hold whatever the screens look like.

type Services = typeof services;
type Name = { [N in keyof Services]: Services[N] extends (...values: never[]) => unknown ? N : never }[keyof Services];
export type CallService = <N extends Name>(
  name: N,
  ...values: Parameters<Services[N]>
) => Promise<Awaited<ReturnType<Services[N]>>>;

/** Builds the services as the app's own code is built, into a folder that `remove` takes away. */
export async function buildServices() {
  const folder = await mkdtemp(join(tmpdir(), 'velmora-services-'));
  await build({
    configFile: false,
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
  return { folder, remove: () => rm(folder, { recursive: true, force: true }) };
}

const START = `<!doctype html><script type="module">
  import * as services from './services.js';
  await services.ready;
  window.services = services;
</script>`;

/** Opens the services at the app's own address, so that both share one store. */
export async function openServices(page: Page, url: string, folder: string): Promise<CallService> {
  await page.route(`${url}/services/**`, async (route) => {
    const name = basename(new URL(route.request().url()).pathname);
    if (name === 'services') return route.fulfill({ contentType: 'text/html', body: START });
    await route.fulfill({ contentType: 'text/javascript', body: await readFile(join(folder, name)) });
  });
  await page.goto(`${url}/services/`);
  await page.waitForFunction(() => 'services' in window);
  return (name, ...values) =>
    page.evaluate(
      ([called, given]) =>
        (window as unknown as { services: Record<string, (...values: unknown[]) => never> }).services[called]?.(
          ...given,
        ) as never,
      [name, values] as [string, unknown[]],
    );
}

export interface Member {
  id: string;
  name: string;
  email: string;
}

export async function createMember(db: Db, name = 'Deniz'): Promise<Member> {
  const email = `${Math.random().toString(36).slice(2)}@example.com`;
  return { id: await createAccount(db, { name, email }), name, email };
}

/** Leaves the phone as a sign-in does. Answers the session's token. */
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
