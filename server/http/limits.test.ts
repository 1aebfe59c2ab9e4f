import type { FastifyRequest } from 'fastify';
import { describe, expect, test } from 'vitest';
import { wrongSignUpCodes } from '../accounts/codes.ts';
import { hashPassword, wrongPasswords } from '../accounts/passwords.ts';
import { startServer } from '../testing/testServer.ts';
import { type Limit, mayTry, networkOf } from './limits.ts';

const server = await startServer();
const { db, url, member } = server;

/** Sends a request from a network address of its own. */
async function postFrom(ip: string, path: string, body: object) {
  const headers = { 'Content-Type': 'application/json', 'X-Forwarded-For': ip };
  const response = await fetch(url + path, { method: 'POST', headers, body: JSON.stringify(body) });
  return { status: response.status, body: await response.json() };
}

test.each([
  { address: '192.0.2.7', network: '192.0.2.7', why: 'one address' },
  { address: '::ffff:192.0.2.7', network: '192.0.2.7', why: 'the same, as a server for both versions sees it' },
  { address: '2001:db8:1:2:3:4:5:6', network: '2001:0db8:0001:00', why: 'one home can have 2^72 addresses' },
  { address: '2001:db8::6', network: '2001:0db8:0000:00', why: 'the same, shortened' },
  { address: '::1', network: '0000:0000:0000:00', why: 'this machine' },
])('$address counts as $network: $why', ({ address, network }) => {
  expect(networkOf(address)).toBe(network);
});

test('an address that tries too often shuts nobody else out', async () => {
  const limit: Limit = { name: 'door', ofAccount: 3, fromAddress: 2, minutes: 1 };
  const from = (ip: string) => mayTry({ db, request: { ip } as FastifyRequest }, limit, 'ayse');
  const tries = ['192.0.2.1', '192.0.2.1', '192.0.2.1', '192.0.2.1', '192.0.2.2', '192.0.2.3'];
  const passed = [];
  for (const ip of tries) passed.push(await from(ip));
  expect(passed).toEqual([true, true, false, false, true, false]);
});

test('wrong passwords of a stranger do not lock the member out', async () => {
  const login = 'ayse@example.com';
  await member({ email: login, passwordHash: await hashPassword('gizli1') });
  const from = async (ip: string, password: string) => (await postFrom(ip, '/auth/login', { login, password })).status;
  await Promise.all(Array.from({ length: 30 }, () => from('192.0.2.66', 'wrong-1')));
  expect(await from('192.0.2.7', 'gizli1')).toBe(200);
  expect(await from('192.0.2.66', 'gizli1')).toBe(429);
});

describe('whoever knows an address cannot block its owner', () => {
  const owner = '192.0.2.7';
  const stranger = '192.0.2.66';
  const registration = (email: string) => ({ name: 'Ece', email, password: 'gizli1' });
  const confirmFrom = (ip: string, email: string, code: string) =>
    postFrom(ip, '/confirm.php', { email, code, password: 'gizli1' });
  const mailedCode = async (email: string) => /: (\d{6})\n/.exec(await server.mailTo(email))?.[1] ?? '';
  const wrong = (code: string) => (code === '000000' ? '000001' : '000000');

  test.each([
    {
      what: 'a registration',
      ask: (ip: string, email: string) => postFrom(ip, '/register', registration(email)),
      redeem: confirmFrom,
    },
    {
      what: 'a new password',
      isMember: true,
      ask: (ip: string, email: string) => postFrom(ip, '/auth/forgot-password/request', { email }),
      redeem: (ip: string, email: string, code: string) =>
        postFrom(ip, '/auth/forgot-password/confirm', { email, code, newPassword: 'yeni-1' }),
    },
  ])('from $what', async ({ what, isMember, ask, redeem }) => {
    const email = `${what.replaceAll(' ', '-')}@example.com`;
    if (isMember) await member({ email });
    for (let time = 0; time < 6; time++) await ask(stranger, email);
    expect((await ask(stranger, email)).status).toBe(429);
    expect((await ask(owner, email)).status).toBe(200);
    const code = await mailedCode(email);
    for (let guess = 0; guess < 15; guess++) await redeem(stranger, email, wrong(code));
    expect((await redeem(stranger, email, code)).status).toBe(429);
    expect((await redeem(owner, email, code)).body.success).toBe(true);
  });

  test('nor void a code with later requests or five wrong tries', async () => {
    const email = 'sahibi@example.com';
    await postFrom(owner, '/register', registration(email));
    const code = await mailedCode(email);
    for (const network of [stranger, '192.0.2.67']) {
      for (let time = 0; time < 4; time++) await postFrom(network, '/register', registration(email));
    }
    for (let guess = 0; guess < 5; guess++) await confirmFrom(stranger, email, wrong(code));
    expect((await confirmFrom(stranger, email, code)).body.success).toBe(false);
    expect((await confirmFrom(owner, email, code)).body.success).toBe(true);
  });

  test('nor stop the sign-ups and sign-ins behind a shared address', async () => {
    const email = 'komsu@example.com';
    await postFrom(owner, '/register', registration(email));
    const code = await mailedCode(email);
    for (const limit of [wrongSignUpCodes, wrongPasswords]) {
      for (let i = 0; i < 110; i++) await mayTry({ db, request: { ip: owner } as FastifyRequest }, limit, `baska${i}`);
    }
    expect((await confirmFrom(owner, email, code)).body.success).toBe(true);
    expect((await postFrom(owner, '/auth/login', { login: email, password: 'gizli1' })).status).toBe(200);
  });

  test('and 50 guesses at the codes of an address are the most, from wherever they come', async () => {
    const statuses = [];
    for (let guess = 0; guess < 52; guess++) {
      const body = { email: 'hedef@example.com', code: '000000' };
      statuses.push((await postFrom(`198.51.100.${guess % 13}`, '/confirm.php', body)).status);
    }
    expect(statuses).toEqual([...Array(50).fill(200), 429, 429]);
  });
});
