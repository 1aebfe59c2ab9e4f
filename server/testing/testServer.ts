import { randomUUID } from 'node:crypto';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import pg from 'pg';
import { afterAll } from 'vitest';
import { createAccount } from '../accounts/accounts.ts';
import { openSession } from '../accounts/sessions.ts';
import { createApp } from '../app.ts';
import { readSettings, type Settings } from '../settings.ts';
import { ownerInTest } from './ownerInTest.ts';

/**
 * The real server on a fresh store and a free port, until the test file ends: `const server = await startServer();` at
 * the top of the file. The store is PostgreSQL when `TEST_DATABASE_URL` is set, else the embedded one.
 */
export async function startServer(changed: Partial<Settings> = {}) {
  const dataFolder = await mkdtemp(join(tmpdir(), 'velmora-'));
  const { databaseUrl, dropDatabase } = await freshDatabase();
  const log: string[] = [];
  const settings = { ...readSettings({}), dataFolder, databaseUrl, ...changed };
  const { app, services } = await createApp(settings, { write: (line) => log.push(line) });
  const url = await app.listen({ host: '127.0.0.1', port: 0 });
  afterAll(async () => {
    await app.close();
    await dropDatabase();
    await rm(dataFolder, { recursive: true });
  });

  /** Sends requests as the app does: with its token and its time zone. */
  const phone = (token?: string, zone = 'Europe/Istanbul') => {
    const headers: Record<string, string> = { 'X-Time-Zone': zone };
    if (token) headers.Authorization = `Bearer ${token}`;
    const read = async (response: Response) => ({ status: response.status, body: await response.json() });
    return {
      get: async (path: string) => read(await fetch(url + path, { headers })),
      post: async (path: string, body: unknown) =>
        read(
          await fetch(url + path, {
            method: 'POST',
            headers: { ...headers, 'Content-Type': 'application/json' },
            body: typeof body === 'string' ? body : JSON.stringify(body),
          }),
        ),
    };
  };

  return {
    ...services,
    url,
    stop: () => app.close(),
    dataFolder,
    /** The lines that the server has logged. */
    logged: log,
    phone,
    /** The mail that went last to an address; empty when there is none. */
    async mailTo(address: string) {
      await services.settled();
      const folder = join(dataFolder, 'mails');
      const files = (await readdir(folder).catch(() => [])).sort();
      const mails = await Promise.all(files.map((file) => readFile(join(folder, file), 'utf8')));
      return mails.findLast((mail) => mail.startsWith(`To: ${address}\n`)) ?? '';
    },
    /** A new member with a phone that is signed in. */
    async member({ zone, ...account }: { zone?: string } & Partial<Parameters<typeof createAccount>[1]> = {}) {
      const email = `${randomUUID()}@example.com`;
      const id = ownerInTest(await createAccount(services.db, { name: 'Deniz', email, ...account }));
      const token = await openSession(services.db, id);
      return { id, token, ...phone(token, zone) };
    },
  };
}

/** An empty PostgreSQL, if there is one to test with. */
export async function freshDatabase() {
  const databaseUrl = process.env.TEST_DATABASE_URL;
  if (!databaseUrl) return { dropDatabase: async () => {} };
  const schema = `test_${randomUUID().replaceAll('-', '')}`;
  const run = async (statement: string) => {
    const client = new pg.Client(databaseUrl);
    await client.connect();
    await client.query(statement);
    await client.end();
  };
  await run(`create schema ${schema}`);
  const own = new URL(databaseUrl);
  own.searchParams.set('options', `-c search_path=${schema}`);
  return { databaseUrl: own.href, dropDatabase: () => run(`drop schema ${schema} cascade`) };
}
