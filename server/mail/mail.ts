import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Language, readableIn, type TextKey, type TextValues, translator } from '../i18n/texts.ts';
import type { Services } from '../services.ts';
import { noteMailServer, readMailServer, transportOf } from './mailServer.ts';

/** Plain text: what people have typed into names and titles cannot do anything in it. */
export interface Mail {
  to: string;
  subject: string;
  text: string;
}

/** Writes a mail from the catalogues, one key a paragraph. */
export function composeMail(
  language: Language,
  to: string,
  [subject, ...paragraphs]: [TextKey, ...TextKey[]],
  values?: TextValues,
): Mail {
  const text = readableIn(language).flatMap((code) => paragraphs.map((key) => translator(code)(key, values)));
  return { to, subject: translator(language)(subject), text: text.join('\n\n') };
}

/** Rejects when the mail has not been taken. */
export type SendMail = (mail: Mail) => Promise<void>;

type Tools = Pick<Services, 'db' | 'secrets' | 'settings' | 'log'>;

/**
 * The enhanced status codes of a bad recipient or mailbox, which say nothing about the next mail. A server that relays no
 * mail for the sender answers at RCPT TO as well.
 */
const BAD_RECIPIENT = /^\d{3} [45]\.(1\.[1-6]|2\.)/;

/** Mails go out through the mail server that an administrator has set, at that moment. */
export const sendMailWith =
  (tools: Tools): SendMail =>
  async (mail) => {
    const server = await readMailServer(tools.db);
    if (!server) return mailIntoFolder(mail, tools);
    const from = { name: server.fromName, address: server.fromEmail };
    try {
      await transportOf(server, tools.secrets).sendMail({ ...mail, from });
    } catch (error) {
      const { response = '' } = error as { response?: string };
      if (!BAD_RECIPIENT.test(response)) await noteMailServer(tools.db, server, new Date().toISOString());
      throw error;
    }
    await noteMailServer(tools.db, server);
  };

/** Without a mail server each mail becomes a file, readable only by the operator: it may hold a code. */
async function mailIntoFolder({ to, subject, text }: Mail, { settings, log }: Tools) {
  const folder = join(settings.dataFolder, 'mails');
  const file = join(folder, `${new Date().toISOString().replaceAll(':', '-')}-${randomUUID().slice(0, 8)}.txt`);
  await mkdir(folder, { recursive: true });
  await writeFile(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 });
  log.warn(`No mail server is set up: a mail was written to ${file}`);
}
