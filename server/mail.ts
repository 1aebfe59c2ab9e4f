import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyBaseLogger } from 'fastify';

export interface Mail {
  to: string;
  subject: string;
  text: string;
  /** The same in a richer form, for mail programs that show it. */
  html?: string;
}

export type SendMail = (mail: Mail) => Promise<void>;

/** Without a mail server each mail becomes a file, readable only by whoever runs the server: it may hold a code. */
export const mailIntoFolder =
  (dataFolder: string, log: FastifyBaseLogger): SendMail =>
  async ({ to, subject, text }) => {
    const folder = join(dataFolder, 'mails');
    const file = join(folder, `${new Date().toISOString().replaceAll(':', '-')}-${randomUUID().slice(0, 8)}.txt`);
    await mkdir(folder, { recursive: true });
    await writeFile(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 });
    log.warn(`No mail server is set up: a mail was written to ${file}`);
  };
