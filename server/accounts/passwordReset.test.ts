import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';
import { makeCode } from './codes.ts';
import { hashPassword } from './passwords.ts';

const server = await startServer();
const { post } = server.phone();
const passwordHash = await hashPassword('stolen-1');
const emailProvenAt = '2026-01-01T00:00:00.000Z';

/** Resets the password while each of the thief's requests is sent again and again. */
async function resetDuring(email: string, requests: (() => Promise<unknown>)[]) {
  const code = await makeCode({ ...server, request: { ip: '::1' } }, 'password', email);
  let isReset = false;
  const loops = requests.map(async (send) => {
    while (!isReset) await send();
  });
  const { body } = await post('/auth/forgot-password/confirm', { email, code, newPassword: 'owner-1' });
  isReset = true;
  await Promise.all(loops);
  expect(body.success).toBe(true);
}

const sessionsOf = (id: string) => server.db.selectFrom('sessions').selectAll().where('accountId', '=', id).execute();

test('no sign-in with the old password outlives a reset', async () => {
  const email = 'giris@example.com';
  const { id } = await server.member({ email, passwordHash, emailProvenAt });
  await resetDuring(
    email,
    Array(4).fill(() => post('/auth/login', { login: email, password: 'stolen-1' })),
  );
  expect(await sessionsOf(id)).toEqual([]);
});

test('nor does a session that is renewed without a pause', async () => {
  const email = 'yenile@example.com';
  const { id } = await server.member({ email, passwordHash, emailProvenAt });
  const renewals = [];
  for (let i = 0; i < 6; i++) {
    let { token } = (await post('/auth/login', { login: email, password: 'stolen-1' })).body;
    renewals.push(async () => {
      token = (await server.phone(token).post('/auth/renew', {})).body.token;
    });
  }
  await resetDuring(email, renewals);
  expect(await sessionsOf(id)).toEqual([]);
});

test('codes are not guessed all day long, however many accounts the guesses aim at', async () => {
  const stranger = (await startServer()).phone();
  const statuses = [];
  for (let i = 0; i <= 100; i++) {
    const guess = { email: `uye${i}@example.com`, code: '000000', newPassword: 'thief-1' };
    statuses.push((await stranger.post('/auth/forgot-password/confirm', guess)).status);
  }
  expect(statuses).toEqual([...Array(100).fill(200), 429]);
});

test('a change of the password that is under way does not undo the reset', async () => {
  const email = 'degistir@example.com';
  const thief = await server.member({ email, passwordHash, emailProvenAt });
  const change = () => thief.post('/auth/change-password', { mevcutSifre: 'stolen-1', yeniSifre: 'stolen-1' });
  await resetDuring(email, [change, change, change]);
  expect(await change()).toMatchObject({ status: 401, body: { reason: 'new_password' } });
  expect((await post('/auth/login', { login: email, password: 'owner-1' })).status).toBe(200);
});
