import { z } from 'zod';
import type { Db } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { Refusal } from '../http/refusals.ts';
import { address, isAddress, line, number, text } from '../http/shapes.ts';

/** STARTTLS, TLS from the start, or neither. */
const ENCRYPTIONS = ['tls', 'ssl', 'none'] as const;

/** The mail server of the whole service, as an administrator sets it. */
const mailServer = z.object({
  smtpHost: line,
  smtpPort: number.int().min(1).max(65535),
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
}

export async function readMailServer(db: Db): Promise<MailServer | undefined> {
  const stored = await db.selectFrom('serviceSettings').select('data').where('name', '=', 'email').executeTakeFirst();
  return stored && JSON.parse(stored.data);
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
    answer: async ({ db, secrets, user, now, body }) => {
      const smtpEncryption = ENCRYPTIONS.find((known) => known === body.smtpEncryption);
      if (!smtpEncryption) throw new Refusal(400, 'app.server.badEncryption');
      if (!body.smtpHost) throw new Refusal(400, 'app.server.mailHostMissing');
      if (!isAddress(body.fromEmail)) throw new Refusal(400, 'app.server.badSender');
      const stored = await readMailServer(db);
      const smtpPassword = body.smtpPassword ? secrets.seal(body.smtpPassword) : (stored?.smtpPassword ?? '');
      const settings: MailServer = { ...body, smtpEncryption, smtpPassword, updatedAt: now, updatedBy: user.id };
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
