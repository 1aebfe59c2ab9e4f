import { accessSync, constants, mkdirSync } from 'node:fs';
import type { FastifyBaseLogger } from 'fastify';
import { openStore, type Store } from './db/database.ts';
import { migrate } from './db/migrate.ts';
import { mailIntoFolder, type SendMail } from './mail.ts';
import { type PushKeys, readPushKeys } from './pushKeys.ts';
import type { Settings } from './settings.ts';

/** What every call can use. */
export interface Services extends Store {
  settings: Settings;
  sendMail: SendMail;
  pushKeys: PushKeys;
  log: FastifyBaseLogger;
}

export async function openServices(settings: Settings, log: FastifyBaseLogger): Promise<Services> {
  mkdirSync(settings.dataFolder, { recursive: true, mode: 0o700 });
  accessSync(settings.dataFolder, constants.W_OK);
  const store = openStore(settings, (err) => log.error({ err }, 'A connection to the store was lost'));
  await migrate(store.db);
  return {
    ...store,
    settings,
    sendMail: mailIntoFolder(settings.dataFolder, log),
    pushKeys: readPushKeys(settings.dataFolder),
    log,
  };
}
