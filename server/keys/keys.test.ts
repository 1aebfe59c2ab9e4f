import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readSettings } from '../settings.ts';
import { startServer } from '../testing/testServer.ts';
import { readPushKeys } from './pushKeys.ts';
import { readSecrets } from './secrets.ts';

const first = await startServer();
const { secretKey, pushPrivateKey } = readSettings({
  SECRET_KEY: await readFile(join(first.dataFolder, 'secret-key'), 'utf8'),
  PUSH_PRIVATE_KEY: first.pushKeys.privateKey,
});
const second = await startServer({ secretKey, pushPrivateKey });

test('a process that gets the keys as settings needs no shared data folder', async () => {
  expect(second.secrets.open(first.secrets.seal('smtp password'))).toBe('smtp password');
  expect((await second.phone().get('/app-config.json')).body.pushPublicKey).toBe(first.pushKeys.publicKey);
  expect((await readdir(second.dataFolder)).join()).not.toContain('key');
});

test('a short key is refused', () => {
  expect(() => readSecrets({ ...first.settings, secretKey: 'secret' })).toThrow('SECRET_KEY');
  expect(() => readPushKeys({ ...first.settings, pushPrivateKey: 'secret' })).toThrow('PUSH_PRIVATE_KEY');
});
