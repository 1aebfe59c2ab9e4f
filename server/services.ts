import { accessSync, constants, mkdirSync } from 'node:fs';
import type { FastifyBaseLogger } from 'fastify';
import { appointAdministrator } from './accounts/accounts.ts';
import { type Google, openGoogle } from './accounts/google.ts';
import { openStore, type Store } from './db/database.ts';
import { migrate } from './db/migrate.ts';
import { storageBudget, type WithinBudget } from './db/storageBudget.ts';
import { type PushKeys, readPushKeys } from './keys/pushKeys.ts';
import { readSecrets, type Secrets } from './keys/secrets.ts';
import { type SendMail, sendMailWith } from './mail/mail.ts';
import { BadSetting, type Settings } from './settings.ts';

/** What every call can use. */
export interface Services extends Store {
  settings: Settings;
  sendMail: SendMail;
  pushKeys: PushKeys;
  secrets: Secrets;
  google: Google;
  withinBudget: WithinBudget;
  log: FastifyBaseLogger;
  /** Runs work that no reply waits for, and logs its failure. */
  inBackground: (work: () => Promise<unknown>) => void;
  /** Resolves when all background work has finished. */
  settled: () => Promise<unknown>;
}

export async function openServices(settings: Settings, log: FastifyBaseLogger): Promise<Services> {
  mkdirSync(settings.dataFolder, { recursive: true, mode: 0o700 });
  accessSync(settings.dataFolder, constants.W_OK);
  if (!(settings.storageBudgetMb > 0)) throw new BadSetting('STORAGE_BUDGET_MB must be a number above 0.');
  const secrets = readSecrets(settings);
  const pushKeys = readPushKeys(settings);
  const store = openStore(settings, (err) => log.error({ err }, 'A connection to the store was lost'));
  await migrate(store.db);
  await appointAdministrator(store.db, settings);
  const running = new Set<Promise<void>>();
  return {
    ...store,
    settings,
    sendMail: sendMailWith({ db: store.db, secrets, settings, log }),
    pushKeys,
    secrets,
    google: openGoogle(settings),
    withinBudget: storageBudget(store.db, settings.storageBudgetMb * 1024 * 1024),
    log,
    inBackground(work) {
      const run = work()
        .catch((err) => log.error({ err }, 'Work in the background failed'))
        .then(() => void running.delete(run));
      running.add(run);
    },
    settled: () => Promise.all(running),
  };
}
