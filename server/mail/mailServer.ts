import { createTransport } from 'nodemailer';
import { z } from 'zod';
import type { Db } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { Refusal } from '../http/refusals.ts';
import { address, isAddress, line, number, text } from '../http/shapes.ts';
import type { TextKey } from '../i18n/texts.ts';
import type { Secrets } from '../keys/secrets.ts';
import type { Services } from '../services.ts';

/** STARTTLS, TLS from the start, or neither. */
const ENCRYPTIONS = ['tls', 'ssl', 'none'] as const;

/** The mail server of the whole service, as an administrator sets it. */
const mailServer = z.object({
  smtpHost: line,
  smtpPort: number.int(),
  smtpUsername: line,
  /** In the store it is encrypted. */
  smtpPassword: text,
  smtpEncryption: line,
  fromEmail: address,
  fromName: line,
});

export interface MailServer extends z.output<typeof mailServer> {
  smtpEncryption: (typeof ENCRYPTIONS)[number];
  updatedAt: string;
  updatedBy: string;
  /** Since when it has taken no mail. */
  failingSince?: string;
}

export async function readMailServer(db: Db): Promise<MailServer | undefined> {
  const stored = await db.selectFrom('serviceSettings').select('data').where('name', '=', 'email').executeTakeFirst();
  return stored && JSON.parse(stored.data);
}

/** Notes when the server begins to fail, and that it works again. Settings saved in the meantime stay as they are. */
export async function noteMailServer(db: Db, server: MailServer, failingSince?: string): Promise<void> {
  if (Boolean(server.failingSince) === Boolean(failingSince)) return;
  await db
    .updateTable('serviceSettings')
    .set({ data: JSON.stringify({ ...server, failingSince }) })
    .where('name', '=', 'email')
    .where('data', '=', JSON.stringify(server))
    .execute();
}

const TIMEOUT_MS = 10_000;

export const transportOf = (server: MailServer, secrets: Secrets) =>
  createTransport({
    host: server.smtpHost,
    port: server.smtpPort,
    secure: server.smtpEncryption === 'ssl',
    requireTLS: server.smtpEncryption === 'tls',
    ignoreTLS: server.smtpEncryption === 'none',
    auth: server.smtpUsername
      ? { user: server.smtpUsername, pass: server.smtpPassword && secrets.open(server.smtpPassword) }
      : undefined,
    connectionTimeout: TIMEOUT_MS,
    greetingTimeout: TIMEOUT_MS,
    socketTimeout: TIMEOUT_MS,
    disableFileAccess: true,
    disableUrlAccess: true,
  });

/** By the codes of Nodemailer. A certificate that is not trusted comes as a socket error. */
const FAILURES = new Map<string | undefined, TextKey>([
  ['EDNS', 'app.server.mailTrial.notFound'],
  ['EAUTH', 'app.server.mailTrial.signIn'],
  ['ENOAUTH', 'app.server.mailTrial.signIn'],
  ['ETLS', 'app.server.mailTrial.encryption'],
]);

/** Connects and signs in. Settings that do not work would stop every sign-up. */
async function tryOut(server: MailServer, { secrets, log }: Pick<Services, 'secrets' | 'log'>): Promise<void> {
  const transport = transportOf(server, secrets);
  await transport
    .verify()
    .catch((err: Error & { code?: string }) => {
      log.warn({ err }, 'Mail settings were tried and refused');
      const isTls = /certificate|ssl|tls/i.test(err.message);
      const key =
        FAILURES.get(err.code) ?? (isTls ? 'app.server.mailTrial.encryption' : 'app.server.mailTrial.noAnswer');
      throw new Refusal(400, key, { values: { host: server.smtpHost, port: server.smtpPort } });
    })
    .finally(() => transport.close());
}

export const mailServerCalls = [
  call('GET /admin/email-settings', {
    session: 'administrator',
    answer: async ({ db }) => {
      const stored = await readMailServer(db);
      if (!stored) return { success: true, configured: false };
      const { updatedBy: _, smtpPassword, ...shown } = stored;
      return { success: true, ...shown, smtpPassword: smtpPassword && '********', configured: true };
    },
  }),
  call('POST /admin/email-settings', {
    session: 'administrator',
    body: mailServer,
    answer: async ({ db, secrets, log, user, now, body }) => {
      if (!body.smtpHost) {
        // Back to mails as files.
        await db.deleteFrom('serviceSettings').where('name', '=', 'email').execute();
        return { success: true, updatedAt: now };
      }
      const smtpEncryption = ENCRYPTIONS.find((known) => known === body.smtpEncryption);
      if (!smtpEncryption) throw new Refusal(400, 'app.server.badEncryption');
      if (!isAddress(body.fromEmail)) throw new Refusal(400, 'app.server.badSender');
      const stored = await readMailServer(db);
      const smtpPassword = body.smtpPassword ? secrets.seal(body.smtpPassword) : (stored?.smtpPassword ?? '');
      const settings: MailServer = { ...body, smtpEncryption, smtpPassword, updatedAt: now, updatedBy: user.id };
      await tryOut(settings, { secrets, log });
      const data = JSON.stringify(settings);
      await db
        .insertInto('serviceSettings')
        .values({ name: 'email', data })
        .onConflict((stored) => stored.column('name').doUpdateSet({ data }))
        .execute();
      return { success: true, updatedAt: now };
    },
  }),
];
