import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startServer } from './testServer.ts';

const server = await startServer();

test('without a mail server a mail becomes a file, and the log does not tell what it says', async () => {
  await server.sendMail({ to: 'deniz@example.com', subject: 'Kod', text: 'Kodunuz: 123456' });
  const folder = join(server.dataFolder, 'mails');
  const [file = ''] = await readdir(folder);
  expect(await readFile(join(folder, file), 'utf8')).toBe('To: deniz@example.com\nSubject: Kod\n\nKodunuz: 123456\n');
  expect(server.logged.join()).toContain(file);
  expect(server.logged.join()).not.toMatch(/123456|deniz/);
});
