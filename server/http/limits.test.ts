import type { FastifyRequest } from 'fastify';
import { expect, test } from 'vitest';
import { hashPassword } from '../accounts/passwords.ts';
import { startServer } from '../testing/testServer.ts';
import { type Limit, mayTry, networkOf } from './limits.ts';

const { db, url, member } = await startServer();

test.each([
  { address: '192.0.2.7', network: '192.0.2.7', why: 'one address' },
  { address: '::ffff:192.0.2.7', network: '192.0.2.7', why: 'the same, as a server for both versions sees it' },
  { address: '2001:db8:1:2:3:4:5:6', network: '2001:db8:1:2', why: 'one connection has 2^64 addresses' },
  { address: '2001:db8::6', network: '2001:db8:0:0', why: 'the same, shortened' },
  { address: '::1', network: '0:0:0:0', why: 'this machine' },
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
  const from = async (ip: string, password: string) => {
    const headers = { 'Content-Type': 'application/json', 'X-Forwarded-For': ip };
    const body = JSON.stringify({ login, password });
    return (await fetch(`${url}/auth/login`, { method: 'POST', headers, body })).status;
  };
  await Promise.all(Array.from({ length: 30 }, () => from('192.0.2.66', 'wrong-1')));
  expect(await from('192.0.2.7', 'gizli1')).toBe(200);
  expect(await from('192.0.2.66', 'gizli1')).toBe(429);
});
