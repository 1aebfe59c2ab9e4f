import { expect, test } from 'vitest';
import { readSettings } from './settings.ts';

test.each([
  ['PORT', 'http'],
  ['TRUSTED_PROXIES', 'proxy.example'],
  ['TRUSTED_PROXIES', '10.0.1'],
  ['TRUSTED_PROXIES', '10.0.0.2, 10.0.0.0/64'],
  ['PUBLIC_URL', 'health.test'],
  ['PUBLIC_URL', 'https://velmora.example/app'],
  ['APP_FOLDER', import.meta.dirname],
  ['DATABASE_URL', 'mysql://velmora@localhost/velmora'],
  ['DATABASE_URL', 'postgres://velmora:pass#word@localhost/velmora'],
  ['STORAGE_BUDGET_MB', '1 GB'],
  ['AI_URL', 'localhost:11434'],
  ['AI_TIMEOUT_MS', '30s'],
  ['SUPPORT_EMAIL', 'Velmora <help@velmora.example>'],
])('%s is refused as %s, in words that do not repeat it', (name, value) => {
  const read = () => readSettings({ [name]: value });
  expect(read).toThrow(`${name} must be`);
  expect(read).not.toThrow(value);
});

test('right settings are taken', () => {
  const settings = readSettings({
    TRUSTED_PROXIES: 'loopback, 10.0.0.2,fd00::/8',
    PUBLIC_URL: 'https://velmora.example/',
    DATABASE_URL: 'postgresql:///velmora?host=/var/run/postgresql',
    AI_TIMEOUT_MS: ' 3000 ',
  });
  const databaseUrl = 'postgresql://velmora@/velmora?host=/var/run/postgresql';
  expect(readSettings({ DATABASE_URL: databaseUrl })).toMatchObject({ databaseUrl });
  expect(settings).toMatchObject({ port: 8080, publicUrl: 'https://velmora.example', aiTimeoutMs: 3000 });
});
