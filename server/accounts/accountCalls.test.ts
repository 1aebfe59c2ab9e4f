import { describe, expect, test } from 'vitest';
import { DEMO_EMAIL } from '../../src/shared/demoUser.ts';
import { startServer } from '../testing/testServer.ts';
import { appointAdministrator } from './accounts.ts';
import { hashPassword } from './passwords.ts';

const server = await startServer({ adminEmail: 'patron@example.com' });
const { post } = server.phone();

const mailedCode = async (email: string) => /: (\d{6})\n/.exec(await server.mailTo(email))?.[1] ?? '';
const wrongCodeFor = (code: string) => (code === '000000' ? '000001' : '000000');

const aRegistration = (email: string, password = 'gizli1') => ({
  name: '<b>Ayşe</b>\r\nYılmaz',
  email,
  password,
  country: 'Türkiye',
  avatar: 'avatar_yogi',
  avatarEmoji: '🧘',
});
const register = (email: string, password?: string) => post('/register', aRegistration(email, password));
const confirm = (email: string, code: string, password = 'gizli1') => post('/confirm.php', { email, code, password });
const login = (login: string, password: string) => post('/auth/login', { login, email: login, password });

/** A member who registered as people do. */
async function registered(email: string, password = 'gizli1') {
  await register(email, password);
  expect((await confirm(email, await mailedCode(email), password)).body.success).toBe(true);
  return (await login(email, password)).body as { token: string; userId: string };
}

describe('registration', () => {
  test('leads through the mailed code to a sign-in, whatever blanks and capitals were typed', async () => {
    expect(await register(' Ayse@Example.com ', ' gizli1 ')).toMatchObject({ status: 200, body: { success: true } });
    expect(await login('ayse@example.com', 'gizli1')).toMatchObject({ status: 403 });
    expect((await login('ayse@example.com', 'other1')).status).toBe(400);

    const code = await mailedCode('ayse@example.com');
    const wrong = await confirm('ayse@example.com', wrongCodeFor(code));
    expect(wrong).toEqual({ status: 200, body: { success: false, msg: expect.any(String) } });
    expect((await confirm('AYSE@example.com ', ` ${code} `)).body.success).toBe(true);
    // As after a lost reply.
    const again = await confirm('ayse@example.com', code);
    expect(again.body).toEqual({ success: false, msg: expect.stringContaining('Giriş yap') });

    const { status, body } = await login('Ayse@example.com', ' gizli1');
    expect({ status, ...body }).toEqual({
      avatar: 'avatar_yogi',
      avatarEmoji: '🧘',
      country: 'Türkiye',
      status: 200,
      success: true,
      token: expect.any(String),
      email: 'ayse@example.com',
      userId: expect.stringMatching(/^\d{10}$/),
      name: '<b>Ayşe</b> Yılmaz',
      username: `uye${body.userId}`,
      isNew: true,
      role: 'user',
      userType: 'individual',
      sirketId: null,
      kurumsalUye: false,
    });
    expect((await login(`UYE${body.userId}`, 'gizli1')).body.userId).toBe(body.userId);
    expect((await register('ayse@example.com')).status).toBe(409);
  });

  test.each([
    { change: { name: ' \n ' }, why: 'no name' },
    { change: { email: 'ayse.example.com' }, why: 'no address' },
    { change: { email: DEMO_EMAIL.toUpperCase() }, why: 'the demo address' },
    { change: { password: ' 12345 ' }, why: 'a short password' },
    { change: { password: undefined }, why: 'no password' },
  ])('is refused for $why', async ({ change }) => {
    const { status, body } = await post('/register', { ...aRegistration('yeni@example.com'), ...change });
    expect({ status, ...body }).toEqual({ status: 400, success: false, message: expect.any(String) });
  });

  test('is refused when it is too large, with a clear word', async () => {
    const { status, body } = await post('/register', aRegistration('x'.repeat(2 * 1024 * 1024)));
    expect({ status, ...body }).toEqual({ status: 413, success: false, message: expect.stringContaining('büyük') });
  });

  test('by somebody else for the same address cannot slip in a password, whichever code the owner types', async () => {
    await register('hedef@example.com', 'owner-1');
    const ownCode = await mailedCode('hedef@example.com');
    await register('hedef@example.com', 'thief-1');
    const thiefsCode = await mailedCode('hedef@example.com');
    for (let time = 0; time < 6; time++) {
      const { body } = await confirm('hedef@example.com', thiefsCode, 'owner-1');
      expect(body).toEqual({ success: false, msg: expect.stringContaining('başka bir kayda ait') });
    }
    const unknown = await confirm('hedef@example.com', thiefsCode, '');
    expect(unknown.body).toEqual({ success: false, msg: expect.stringContaining('giriş yap') });
    expect((await confirm('hedef@example.com', ownCode, ' owner-1')).body.success).toBe(true);
    expect((await login('hedef@example.com', 'owner-1')).status).toBe(200);
    expect((await login('hedef@example.com', 'thief-1')).status).toBe(400);
  });

  test('codes are void after five guesses, and an address can be tried only so often', async () => {
    await register('kurban@example.com');
    const code = await mailedCode('kurban@example.com');
    await Promise.all(Array.from({ length: 5 }, () => confirm('kurban@example.com', wrongCodeFor(code))));
    expect((await confirm('kurban@example.com', code)).body.success).toBe(false);
    const further = [];
    for (let i = 0; i < 5; i++) further.push((await register('kurban@example.com')).status);
    expect(further).toEqual([200, 200, 200, 200, 429]);

    await server.member({ email: 'uye@example.com' });
    const asked = [];
    for (let i = 0; i < 6; i++) asked.push((await register('uye@example.com')).status);
    expect(asked).toEqual([409, 409, 409, 409, 409, 429]);
  });

  test('of the named address makes the administrator', async () => {
    await registered('patron@example.com');
    expect((await login('patron@example.com', 'gizli1')).body.role).toBe('admin');

    // Named later, it is one from the next start on; who has not proven the address is none.
    await registered('sonra@example.com');
    await server.member({ email: 'sahte@example.com' });
    for (const adminEmail of ['sonra@example.com', 'sahte@example.com']) {
      await appointAdministrator(server.db, { ...server.settings, adminEmail });
    }
    expect((await login('sonra@example.com', 'gizli1')).body.role).toBe('admin');
    const administrators = server.db.selectFrom('accounts').select('email').where('role', '=', 'admin');
    expect((await administrators.execute()).map(({ email }) => email).sort()).not.toContain('sahte@example.com');
  });
});

test('wrong passwords are counted also when many come at once; the right one wins the tries back', async () => {
  const { userId } = await registered('kapi@example.com');
  for (let guess = 0; guess < 9; guess++) await login('kapi@example.com', 'wrong-1');
  expect((await login('kapi@example.com', 'gizli1')).status).toBe(200);

  const guesses = await Promise.all(Array.from({ length: 12 }, () => login('kapi@example.com', 'wrong-1')));
  expect(guesses.map(({ status }) => status).sort()).toEqual([...Array(10).fill(400), 429, 429]);
  for (const name of ['kapi@example.com', `uye${userId}`]) expect((await login(name, 'gizli1')).status).toBe(429);
});

test('nobody waits for the sign-ins that somebody else has sent at once', async () => {
  const finished: string[] = [];
  const hash = async () => finished.push(await hashPassword('gizli1'));
  const burst = Array.from({ length: 20 }, hash);
  await hash();
  expect(finished.length).toBeLessThan(10);
  await Promise.all(burst);
});

describe('a forgotten password', () => {
  const request = (email: string) => post('/auth/forgot-password/request', { email });
  const confirmNew = (email: string, code: string, newPassword: string) =>
    post('/auth/forgot-password/confirm', { email, code, newPassword });

  test('is replaced with the mailed code, which ends every session', async () => {
    const { token } = await registered('unutan@example.com');
    const known = await request('unutan@example.com');
    expect(await request('kimse@example.com')).toEqual(known);
    expect(await mailedCode('kimse@example.com')).toBe('');

    const code = await mailedCode('unutan@example.com');
    expect((await confirmNew('unutan@example.com', code, '12345')).status).toBe(400);
    const wrong = await confirmNew('unutan@example.com', wrongCodeFor(code), 'yeni-1');
    expect(wrong).toEqual({ status: 200, body: { success: false, message: expect.any(String) } });
    expect((await confirmNew('unutan@example.com', code, ' yeni-1 ')).body.success).toBe(true);
    expect((await confirmNew('unutan@example.com', code, 'yeni-2')).body.success).toBe(false);

    expect((await server.phone(token).post('/profile/update', { name: 'X' })).status).toBe(401);
    expect((await login('unutan@example.com', 'gizli1')).status).toBe(400);
    expect((await login('unutan@example.com', 'yeni-1')).status).toBe(200);
  });

  test('is found by the user name too, whose mail goes to the account’s address', async () => {
    const { userId } = await registered('adsiz@example.com');
    const username = `UYE${userId} `;
    expect(await request(username)).toEqual(await request('kimse'));
    const code = await mailedCode('adsiz@example.com');
    expect((await confirmNew(username, code, 'yeni-1')).body.success).toBe(true);
    expect((await login('adsiz@example.com', 'yeni-1')).status).toBe(200);
    for (let time = 0; time < 4; time++) await request(username);
    expect((await request('adsiz@example.com')).status).toBe(429); // both names share one limit
  });

  test('lets in again whoever has tried too often', async () => {
    await registered('ısrarci@example.com'.replace('ı', 'i'));
    for (let guess = 0; guess < 11; guess++) await login('israrci@example.com', 'wrong-1');
    await request('israrci@example.com');
    await confirmNew('israrci@example.com', await mailedCode('israrci@example.com'), 'yeni-1');
    expect((await login('israrci@example.com', 'yeni-1')).status).toBe(200);
  });
});

test('a password changes with the current one, and other phones are signed out', async () => {
  const { token, userId } = await registered('degisen@example.com');
  const other = server.phone((await login('degisen@example.com', 'gizli1')).body.token);
  const own = server.phone(token);
  const change = (mevcutSifre: string, yeniSifre: string) =>
    own.post('/auth/change-password', { userId, login: 'degisen@example.com', mevcutSifre, yeniSifre });

  expect((await change('wrong-1', 'yeni-1')).status).toBe(400);
  expect((await change('gizli1', '12345')).status).toBe(400);
  expect((await login('degisen@example.com', 'gizli1')).status).toBe(200);
  // The second time as after a lost reply.
  for (let time = 0; time < 2; time++) expect((await change('gizli1 ', ' yeni-1')).status).toBe(200);
  expect((await change('gizli1', 'yeni-2')).status).toBe(400);
  expect((await login('degisen@example.com', 'yeni-1')).status).toBe(200);
  expect((await own.post('/profile/update', { name: 'Can' })).status).toBe(200);
  // Also by a call that anybody may make: the first refusal takes the phone's token, and its reason never comes again.
  const fall = { zaman: 1, ivme: 30, aciklama: 'x' };
  for (const refused of [await other.post('/profile/update', { name: 'Can' }), await other.post('/emergency', fall)]) {
    expect(refused).toMatchObject({ status: 401, body: { reason: 'new_password' } });
  }
});

test('a new name becomes the user name too, unless it is taken or could be mistaken', async () => {
  const [first, second] = [await registered('bir@example.com'), await registered('iki@example.com')];
  const rename = async ({ token, userId }: typeof first, name: string) => {
    const body = { userId, name, username: name, email: 'elsewhere@example.com' };
    const { status, body: reply } = await server.phone(token).post('/profile/update', body);
    return status === 200 ? reply.username : status;
  };
  const names = async (email: string) => {
    const { body } = await login(email, 'gizli1');
    return [body.name, body.username];
  };
  expect(await rename(first, 'Deniz')).toBe('Deniz');
  expect(await names('bir@example.com')).toEqual(['Deniz', 'Deniz']);
  for (const name of ['DENIZ', 'bir@example.com', 'bir＠example.com', 'uye9999', 'uye９９９９']) {
    expect(await rename(second, name)).toBe(`uye${second.userId}`);
    expect(await names('iki@example.com')).toEqual([name, `uye${second.userId}`]);
  }
  expect(await rename(second, ' ')).toBe(400);
});

test('a Turkish user name and an address sign in however their letters i are written', async () => {
  const { token } = await registered('isik@example.com');
  expect((await server.phone(token).post('/profile/update', { name: 'İrem Işık' })).body.username).toBe('İrem Işık');
  for (const typed of ['irem ışık', 'İREM IŞIK', 'İSİK@EXAMPLE.COM'])
    expect((await login(typed, 'gizli1')).status).toBe(200);
});

test('signing out ends this session alone, and is done also when it had ended', async () => {
  const { token } = await registered('cikan@example.com');
  const other = (await login('cikan@example.com', 'gizli1')).body.token;
  for (let time = 0; time < 2; time++) {
    expect(await server.phone(token).post('/auth/logout', {})).toEqual({ status: 200, body: { success: true } });
  }
  expect((await server.phone(token).post('/profile/update', { name: 'X' })).status).toBe(401);
  expect((await server.phone(other).post('/profile/update', { name: 'X' })).status).toBe(200);
});

test('who was shut out cannot sign in nor go on, until a suspension is over', async () => {
  const { token, userId } = await registered('yasakli@example.com');
  const shutOut = (status: 'banned' | 'suspended', suspendedUntil: string | null) =>
    server.db.updateTable('accounts').set({ status, suspendedUntil }).where('id', '=', userId).execute();
  const enter = () => login('yasakli@example.com', 'gizli1');

  await shutOut('banned', null);
  expect((await enter()).status).toBe(403);
  expect((await server.phone(token).post('/profile/update', { name: 'X' })).status).toBe(401);
  await shutOut('suspended', '2099-05-01T09:00:00.000Z');
  expect(await enter()).toMatchObject({ status: 403, body: { message: expect.stringContaining('1 Mayıs 2099') } });
  await shutOut('suspended', '2026-01-01T09:00:00.000Z');
  expect((await enter()).status).toBe(200);
  expect((await server.phone(token).post('/profile/update', { name: 'X' })).status).toBe(200);
});

test('neither the log nor the store holds a password or a code', async () => {
  await register('sir@example.com', 'cok-gizli');
  const code = await mailedCode('sir@example.com');
  const tables = await Promise.all([
    server.db.selectFrom('codes').selectAll().execute(),
    server.db.selectFrom('accounts').selectAll().execute(),
  ]);
  expect(code).toMatch(/^\d{6}$/);
  for (const text of [JSON.stringify(tables), server.logged.join()]) expect(text).not.toMatch(`cok-gizli|"${code}"`);
  expect(server.logged.join()).not.toContain('sir@example.com');
});
