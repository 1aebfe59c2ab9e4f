import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer({
  adminEmail: 'ece@example.com',
  adminAccessUserName: 'Ece',
  adminAccessAnswer: 'Pamuk',
});
const unset = await startServer({ adminEmail: 'ece@example.com' });

const PATH = '/api/admin/access';
const right = { userName: ' ECE ', email: 'Ece@Example.com ', answer: 'pamuk' };

async function administrator(of = server) {
  const member = await of.member();
  await of.db.updateTable('accounts').set({ role: 'admin' }).where('id', '=', member.id).execute();
  return member;
}

test('all three answers must be right, whatever their case and blanks, and only an administrator is asked', async () => {
  const admin = await administrator();
  for (const field of Object.keys(right)) {
    expect((await admin.post(PATH, { ...right, [field]: 'other' })).status).toBe(403);
  }
  expect(await admin.post(PATH, right)).toEqual({ status: 200, body: { success: true } });
  expect((await (await server.member()).post(PATH, right)).status).toBe(403);
  expect((await server.phone().post(PATH, right)).status).toBe(401);
});

test('after five wrong tries the right answers are refused too', async () => {
  const admin = await administrator();
  for (let i = 0; i < 5; i++) await admin.post(PATH, { ...right, answer: `guess ${i}` });
  expect((await admin.post(PATH, right)).status).toBe(429);
});

test('empty answers do not match settings that are missing, and the message names these', async () => {
  const { body } = await (await administrator(unset)).post(PATH, { userName: '', email: right.email, answer: '' });
  expect(body).toEqual({
    success: false,
    message: expect.stringContaining('ADMIN_ACCESS_USER_NAME, ADMIN_ACCESS_ANSWER'),
  });
});
