import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTransport } from 'nodemailer';
import { type Language, readableIn, type TextKey, type TextValues, translator } from '../i18n/texts.ts';
import type { Services } from '../services.ts';
import { type MailServer, readMailServer } from './mailServer.ts';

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

/** Mails go out through the mail server that an administrator has set, at that moment. */
export const sendMailWith =
  (tools: Tools): SendMail =>
  async (mail) => {
    const server = await readMailServer(tools.db);
    if (server) await mailThrough(server, mail, tools);
    else await mailIntoFolder(mail, tools);
  };

const TIMEOUT_MS = 10_000;

async function mailThrough(server: MailServer, mail: Mail, { secrets }: Tools) {
  const { smtpHost, smtpPort, smtpUsername, smtpPassword, smtpEncryption, fromEmail, fromName } = server;
  await createTransport({
    host: smtpHost,
    port: smtpPort,
    secure: smtpEncryption === 'ssl',
    requireTLS: smtpEncryption === 'tls',
    ignoreTLS: smtpEncryption === 'none',
    auth: smtpUsername ? { user: smtpUsername, pass: smtpPassword && secrets.open(smtpPassword) } : undefined,
    connectionTimeout: TIMEOUT_MS,
    greetingTimeout: TIMEOUT_MS,
    socketTimeout: TIMEOUT_MS,
    disableFileAccess: true,
    disableUrlAccess: true,
  }).sendMail({ ...mail, from: { name: fromName, address: fromEmail } });
}

/** Without a mail server each mail becomes a file, readable only by the operator: it may hold a code. */
async function mailIntoFolder({ to, subject, text }: Mail, { settings, log }: Tools) {
  const folder = join(settings.dataFolder, 'mails');
  const file = join(folder, `${new Date().toISOString().replaceAll(':', '-')}-${randomUUID().slice(0, 8)}.txt`);
  await mkdir(folder, { recursive: true });
  await writeFile(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 });
  log.warn(`No mail server is set up: a mail was written to ${file}`);
}
