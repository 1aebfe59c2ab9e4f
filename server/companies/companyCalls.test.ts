import { request } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { findAccount } from '../accounts/accounts.ts';
import { makeCode, withEmailLock } from '../accounts/codes.ts';
import { deleteAccount } from '../accounts/deleteAccount.ts';
import { hashPassword } from '../accounts/passwords.ts';
import type { AccountRow } from '../db/schema.ts';
import { addDays, dayOf } from '../http/days.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
const { post, get } = server.phone();
const proven = { emailProvenAt: '2026-01-01T00:00:00.000Z' };

const aCompany = (email: string, name = 'Deneme <b>A.Ş.</b>') => ({
  sirket_adi: name,
  vergi_no: '',
  yetkili_ad_soyad: 'Deniz Kaya',
  yetkili_email: email,
  yetkili_telefon: '+90 (212) 000 00 00',
  adres: 'Örnek Sokak 1, İstanbul',
  calisan_sayisi: 25,
});
const registerCompany = (email: string, name?: string) => post('/kurumsal/kayit.php', aCompany(email, name));

/** A company with its manager. */
async function company(email: string) {
  const manager = await server.member({ email, ...proven });
  const { id } = (await registerCompany(email)).body;
  const invite = async (to: string) =>
    (await manager.post(`/kurumsal/${id}/davetler`, { adSoyad: 'Can', email: to, departman: 'Satış' })).body.davet;
  return { ...manager, companyId: id as string, invite };
}
const use = (kod: string, sifre: string, adSoyad = 'Can Demir') => post('/davet/kullan', { kod, adSoyad, sifre });
const login = (login: string, password: string) => post('/auth/login', { login, password });

test('a company opens to the proven account of its manager alone', async () => {
  const owner = await server.member({ email: 'patron@firma.example', ...proven });
  const claimant = await server.member({ email: 'baska@firma.example' }); // has never shown that the address is its own
  const first = await registerCompany(' Patron@firma.example');
  expect(first).toMatchObject({ status: 200, body: { success: true, id: expect.stringMatching(/^\d{10}$/) } });
  expect((await registerCompany('patron@firma.example')).body.id).toBe(first.body.id);
  expect(await server.mailTo('patron@firma.example')).toMatch(/^(?!.*Deneme).*yetkili olarak bu adres/s); // strangers could advertise
  const others = (await registerCompany('baska@firma.example')).body.id;

  const { body } = await owner.get(`/kurumsal/${first.body.id}`);
  const expected = { ...aCompany('patron@firma.example'), created_at: expect.any(String) };
  expect(body).toEqual(expected);
  for (const path of ['', '/calisanlar', '/davetler']) {
    expect((await owner.get(`/kurumsal/${others}${path}`)).status).toBe(403);
    expect((await claimant.get(`/kurumsal/${others}${path}`)).status).toBe(403);
  }
});

test('a company waits for its manager to register', async () => {
  const { id } = (await registerCompany('yeni@firma.example')).body;
  await post('/register', { name: 'Ece', email: 'yeni@firma.example', password: 'gizli1' });
  const code = /: (\d{6})\n/.exec(await server.mailTo('yeni@firma.example'))?.[1];
  await post('/confirm.php', { email: 'yeni@firma.example', code, password: 'gizli1' });
  const { body } = await login('yeni@firma.example', 'gizli1');
  expect(body).toMatchObject({ userType: 'corporate_manager', sirketId: id, kurumsalUye: true });
});

test('the newest registration of an address counts, until somebody is invited', async () => {
  const email = 'yazim@firma.example';
  const send = (change: object) => post('/kurumsal/kayit.php', { ...aCompany(email), ...change });
  const { id } = (await send({ sirket_adi: 'Frima' })).body;
  await send({ sirket_adi: 'Firma' });
  const manager = await server.member({ email, passwordHash: await hashPassword('gizli1') });
  await resetPassword(email, 'gizli2'); // proves the address
  const right = { sirket_adi: 'Firma', yetkili_telefon: '+90 (212) 000 00 01' };
  const { token } = (await login(email, 'gizli2')).body;
  const panel = server.phone(token);
  const changed = await panel.post('/kurumsal/kayit.php', { ...aCompany(email), ...right });
  expect(changed.body).toMatchObject({ success: true, id });
  expect((await panel.get(`/kurumsal/${id}`)).body).toMatchObject(right);

  await panel.post(`/kurumsal/${id}/davetler`, { adSoyad: 'Can', email: 'ilk@firma.example' });
  const late = await send({ sirket_adi: 'Frima' });
  expect(late).toEqual({ status: 409, body: { success: false, message: expect.stringContaining('davet') } });
  expect(await send(right)).toMatchObject({ status: 200, body: { success: true, id } });
  expect((await panel.get(`/kurumsal/${id}`)).body).toMatchObject(right);
  expect((await manager.get(`/kurumsal/${id}`)).status).toBe(401);
});

test('only the manager’s own session changes the company of a proven manager', async () => {
  const email = 'kanitli@firma.example';
  const manager = await company(email);
  const stranger = await server.member();
  const refused = { status: 409, body: { success: false, message: expect.stringContaining('giriş yap') } };
  for (const other of [post, stranger.post]) {
    expect(await other('/kurumsal/kayit.php', aCompany(email, 'Sahte'))).toEqual(refused);
  }
  expect((await registerCompany(email)).body.id).toBe(manager.companyId); // its reply was lost
  expect((await manager.post('/kurumsal/kayit.php', aCompany(email, 'Yeni'))).body.id).toBe(manager.companyId);
  expect((await manager.get(`/kurumsal/${manager.companyId}`)).body.sirket_adi).toBe('Yeni');
});

test('an invitation sent again takes the new name and department, and its mailed code stays', async () => {
  const manager = await company('tekrar@firma.example');
  const email = 'ayse@firma.example';
  const first = await manager.invite(email);
  const code = await mailedCode(email);
  const again = { adSoyad: 'Ayşe Kaya', email, departman: 'Finans' };
  const { davet } = (await manager.post(`/kurumsal/${manager.companyId}/davetler`, again)).body;
  expect(davet).toEqual({ ...first, ...again });
  expect(await mailedCode(email)).toBe(code);
  expect((await manager.get(`/kurumsal/${manager.companyId}/davetler`)).body.davetler).toEqual([davet]);
  await use(code, 'gizli1');

  // Also for somebody who is there already.
  const moved = await manager.invite(email);
  expect((await use(moved.kod, 'gizli1')).body.success).toBe(true);
  const [employee] = (await manager.get(`/kurumsal/${manager.companyId}/calisanlar`)).body;
  expect(employee).toMatchObject({ email, departman: 'Satış' });
});

test('an invitation carries no link that somebody has put into the name of a company', async () => {
  const manager = await server.member({ email: 'oltaci@firma.example', ...proven });
  const { id } = (await registerCompany('oltaci@firma.example', 'Ödül: https://tuzak.example/x')).body;
  await manager.post(`/kurumsal/${id}/davetler`, { adSoyad: 'Can', email: 'hedef@firma.example' });
  const mail = await server.mailTo('hedef@firma.example');
  expect(mail).toContain('Ödül: https tuzak example/x');
});

test.each([
  { change: { adres: ' ' }, why: 'an empty field' },
  { change: { yetkili_email: 'patron' }, why: 'a bad address' },
  { change: { calisan_sayisi: 0 }, why: 'nobody working there' },
])('a company is refused for $why', async ({ change }) => {
  const { status, body } = await post('/kurumsal/kayit.php', { ...aCompany('x@firma.example'), ...change });
  expect({ status, ...body }).toEqual({ status: 400, success: false, message: expect.any(String) });
});

test('an invitation makes an account and an employee, once', async () => {
  const manager = await company('ik@firma.example');
  const davet = await manager.invite(' Can@firma.example');
  expect(davet).toMatchObject({ email: 'can@firma.example', departman: 'Satış', durum: 'hazir' });
  expect((await manager.invite('can@firma.example')).kod).toBe(davet.kod);
  expect(await server.mailTo('can@firma.example')).toContain(
    `“Deneme <b>A.Ş.</b>” seni Velmora'ya davet ediyor. Davet kodun: ${davet.kod}`,
  );

  expect((await use(davet.kod, '12345')).body).toEqual({ success: false, hata: expect.stringContaining('6 karakter') });
  expect((await use('YANLISKOD234', 'gizli1')).body).toEqual({ success: false, hata: expect.any(String) });
  // The app sends it again when it has not seen the reply.
  const typed = ` ${davet.kod.toLowerCase()} `;
  const pasted = `Davet kodun: ${davet.kod}.`;
  const replies = await Promise.all([use(typed, 'gizli1'), use(pasted, ' gizli1')]);
  expect(replies.map(({ status, body }) => ({ status, ...body }))).toEqual(
    Array(2).fill({ status: 200, success: true, email: 'can@firma.example' }),
  );
  expect((await use(davet.kod, 'other-1')).body).toEqual({
    success: false,
    hata: expect.stringContaining('kullanıldı'),
  });
  expect((await login('can@firma.example', 'other-1')).status).toBe(400);

  const { body } = await login('can@firma.example', 'gizli1');
  expect(body).toMatchObject({ name: 'Can Demir', userType: 'corporate_member', sirketId: manager.companyId });
  const employee = server.phone(body.token);
  expect((await employee.get(`/kurumsal/${manager.companyId}`)).body.sirket_adi).toBe('Deneme <b>A.Ş.</b>');
  for (const list of ['calisanlar', 'davetler']) {
    expect((await employee.get(`/kurumsal/${manager.companyId}/${list}`)).status).toBe(403);
  }
  const invitations = (await manager.get(`/kurumsal/${manager.companyId}/davetler`)).body.davetler;
  expect(invitations).toEqual([{ ...davet, durum: 'kullanildi', redeemed_at: expect.any(String) }]);
});

test('an account joins with its own password, and moves with the next employer’s invitation', async () => {
  const [first, second] = [await company('a@firma.example'), await company('b@firma.example')];
  const passwordHash = await hashPassword('gizli1');
  const member = await server.member({ email: 'uye@firma.example', passwordHash });
  const { kod } = await first.invite('uye@firma.example');
  expect((await use(kod, 'other-1')).body.success).toBe(false);
  expect((await member.get(`/kurumsal/${first.companyId}`)).status).toBe(403);
  expect((await use(kod, 'gizli1')).body).toMatchObject({ success: true, hadAccount: true });
  expect((await member.get(`/kurumsal/${first.companyId}`)).status).toBe(200);

  const other = await second.invite('uye@firma.example');
  expect((await use(other.kod, 'gizli1')).body.success).toBe(true);
  expect((await member.get(`/kurumsal/${second.companyId}`)).status).toBe(200);
  await expectGone(first, member);

  // A manager stays, with the employees, and does not join the own company either.
  for (const { invite } of [first, second]) {
    const { kod: tempting } = await invite('b@firma.example');
    const refused = await second.post('/davet/kullan', { kod: tempting, adSoyad: '', sifre: '' });
    expect(refused.body).toEqual({ success: false, hata: expect.stringContaining('başka') });
  }
});

/** The manager sees nothing of a former employee, nor the employee of the company. */
async function expectGone(employer: Awaited<ReturnType<typeof company>>, member: Pick<typeof employer, 'get'>) {
  expect((await employer.get(`/kurumsal/${employer.companyId}/calisanlar`)).body).toEqual([]);
  expect((await employer.get(`/kurumsal/${employer.companyId}/davetler`)).body.davetler).toEqual([]);
  expect((await member.get(`/kurumsal/${employer.companyId}`)).status).toBe(403);
}

test('an employee leaves for good, until the next invitation; a manager cannot', async () => {
  const employer = await company('ayrilik@firma.example');
  const email = 'ayrilan@firma.example';
  const { kod } = await employer.invite(email);
  await use(kod, 'gizli1');
  const employee = server.phone((await login(email, 'gizli1')).body.token);
  for (let time = 0; time < 2; time++) {
    const { body } = await employee.post('/kurumsal/ayril', {});
    expect(body).toMatchObject({ success: true, userType: 'individual', sirketId: null, kurumsalUye: false });
  }
  await expectGone(employer, employee);
  expect((await use(kod, 'gizli1')).body.success).toBe(false);
  expect((await use((await employer.invite(email)).kod, 'gizli1')).body.success).toBe(true);

  expect((await employer.post('/kurumsal/ayril', {})).status).toBe(403);
  expect((await employer.get(`/kurumsal/${employer.companyId}/calisanlar`)).body).toHaveLength(1);

  // Whoever has registered a company of their own meanwhile leaves for that one.
  const own = 'kurucu@firma.example';
  const founder = await server.member({ email: own, ...proven });
  await founder.post('/davet/kullan', { ...(await employer.invite(own)), sifre: '' });
  const { id } = (await founder.post('/kurumsal/kayit.php', aCompany(own))).body;
  const { body } = await founder.post('/kurumsal/ayril', {});
  expect(body).toMatchObject({ success: true, userType: 'corporate_manager', sirketId: id });
  expect((await founder.get(`/kurumsal/${id}/calisanlar`)).status).toBe(200);
});

test('nobody stays tied to a company that is deleted while they join', async () => {
  for (let round = 0; round < 10; round++) {
    const email = `kapanan${round}@firma.example`;
    const employer = await company(email);
    const member = await server.member({ email: `gelen${round}@firma.example` });
    const { kod } = await employer.invite(`gelen${round}@firma.example`);
    const manager = await findAccount(server.db, email);
    await Promise.all([
      member.post('/davet/kullan', { kod, adSoyad: '', sifre: '' }),
      setTimeout(round).then(() => withEmailLock(server.db, email, (tx) => deleteAccount(tx, manager as AccountRow))),
    ]);
    expect((await member.get('/get_user_data.php')).body).toMatchObject({ userType: 'individual', sirketId: null });
  }
});

test('who is signed in joins without a password, but only with a code for that address', async () => {
  const manager = await company('davet@firma.example');
  const member = await server.member({ email: 'google@firma.example' }); // has no password at all
  const other = await server.member({ email: 'ozel@example.com' });
  const { kod } = await manager.invite('google@firma.example');
  const redeemAs = ({ post }: Pick<typeof member, 'post'>) => post('/davet/kullan', { kod, adSoyad: '', sifre: '' });

  expect((await redeemAs(other)).body).toEqual({ success: false, hata: expect.stringContaining('ozel@example.com') });
  expect((await redeemAs(server.phone('expired'))).status).toBe(401); // and not "wrong password"
  expect((await redeemAs(server.phone())).body.success).toBe(false);
  for (let time = 0; time < 2; time++) {
    expect((await redeemAs(member)).body).toEqual({ success: true, email: 'google@firma.example' });
  }
  expect((await member.get(`/kurumsal/${manager.companyId}`)).status).toBe(200);
});

test('the mail leads into the app with the code, but never to an address that a request has named', async () => {
  const manager = await company('baglanti@firma.example');
  await manager.invite('link@firma.example');
  const code = await mailedCode('link@firma.example');
  expect(await server.mailTo('link@firma.example')).toContain(`${server.url}/?davet#kod=${code}\n`);

  const forged = {
    Host: 'tuzak.example',
    Authorization: `Bearer ${manager.token}`,
    'Content-Type': 'application/json',
  };
  const body = JSON.stringify({ adSoyad: 'Can', email: 'hedef2@firma.example' });
  const { port } = new URL(server.url);
  const path = `/kurumsal/${manager.companyId}/davetler`;
  await new Promise((done) => {
    request({ port, path, method: 'POST', headers: forged }, (reply) => reply.resume().on('end', done)).end(body);
  });
  const mail = await server.mailTo('hedef2@firma.example');
  expect(mail).toContain('Davet kodun');
  expect(mail).not.toMatch(/tuzak|http/);
});

const mailedCode = async (email: string) => /[A-Z\d]{12}-[A-Z\d]{8}/.exec(await server.mailTo(email))?.[0] ?? '';
const resetPassword = async (email: string, newPassword: string) => {
  const code = await makeCode({ ...server, request: { ip: '::1' } }, 'password', email);
  return (await post('/auth/forgot-password/confirm', { email, code, newPassword })).body;
};

test('the owner of an address inherits nothing that the maker of its account planted', async () => {
  const email = 'kurban@firma.example';
  const stranger = await company('sahte@firma.example');
  const { kod } = await stranger.invite(email);
  expect((await use(`${kod}-AAAAAAAA`, 'planted-1')).body.success).toBe(false);
  await use(kod, 'planted-1');
  const planted = server.phone((await login(email, 'planted-1')).body.token);
  const { inviteCode } = (await planted.post('/endpoints/friend_profile.php?action=upsert', {})).body.data;
  const befriend = async () =>
    (await stranger.post('/endpoints/friend_link.php?action=redeem', { inviteCode })).body.success;
  expect(await befriend()).toBe(true);
  await planted.post('/endpoints/emergency_settings.php?action=save', { contacts: [{ name: 'X', phone: '555' }] });

  expect((await resetPassword(email, 'owner-1')).message).toContain('acil durum kişileri');
  const { body } = await login(email, 'owner-1');
  expect(body).toMatchObject({ userType: 'individual', sirketId: null });
  const owner = server.phone(body.token);
  expect((await owner.get('/endpoints/acil_kisiler.php?action=list')).body.kisiler).toEqual([]);
  expect(await befriend()).toBe(false);
  expect((await owner.get('/endpoints/friend_link.php?action=list')).body.data).toEqual([]);

  // An employee who had made the account with the listed code can join again.
  expect((await use(kod, 'planted-1')).body.success).toBe(false);
  expect((await use(kod, 'owner-1')).body.success).toBe(true);
});

test('the mailed code proves the address, so a later reset drops nothing', async () => {
  const email = 'gercek@firma.example';
  const manager = await company('posta@firma.example');
  const davet = await manager.invite(email);
  const code = await mailedCode(email);
  const listed = await manager.get(`/kurumsal/${manager.companyId}/davetler`);
  expect(JSON.stringify([davet, listed])).not.toContain(code.slice(-8));
  expect((await use(code.toLowerCase(), 'gizli1')).body.success).toBe(true);
  await resetPassword(email, 'gizli2');
  expect((await login(email, 'gizli2')).body.sirketId).toBe(manager.companyId);
});

test('a false company gives way to a real one, unless it is in use', async () => {
  const email = 'hedef@firma.example';
  const owner = await server.member({ email, passwordHash: await hashPassword('gizli1'), ...proven });
  const companyId = async () => (await login(email, 'gizli1')).body.sirketId;
  await registerCompany(email, 'Sahte');
  expect((await owner.post('/kurumsal/kayit.php', aCompany(email, 'Kendi'))).body.id).toBe(await companyId());

  const employer = await company('isveren@firma.example');
  expect((await use((await employer.invite(email)).kod, 'gizli1')).body.success).toBe(true);
  expect(await companyId()).toBe(employer.companyId);

  await registerCompany('isveren@firma.example', 'Sahte');
  expect((await employer.get(`/kurumsal/${employer.companyId}/calisanlar`)).body).toHaveLength(1);
});

test('an invitation ends after 30 days, and a new one can follow', async () => {
  const manager = await company('eski@firma.example');
  const { kod } = await manager.invite('gec@firma.example');
  await server.db
    .updateTable('invitations')
    .set({ endsAt: '2026-01-01T00:00:00.000Z' })
    .where('kod', '=', kod)
    .execute();
  expect((await use(kod, 'gizli1')).body.success).toBe(false);
  expect((await manager.invite('gec@firma.example')).kod).not.toBe(kod);
  const { davetler } = (await manager.get(`/kurumsal/${manager.companyId}/davetler`)).body;
  expect(davetler.map((row: { durum: string }) => row.durum)).toEqual(['hazir', 'suresi doldu']);
});

test('the manager sees how the employees are doing', async () => {
  const manager = await company('gun@firma.example');
  const department = { companyId: manager.companyId, companyRole: 'employee' as const, department: 'Satış' };
  const can = await server.member({ name: 'Can', email: 'can@gun.example', country: 'Germany', ...department });
  await server.member({ name: 'Ece', email: 'ece@gun.example', ...department, department: null });
  await server.member({ name: 'Yasaklı', status: 'banned', ...department });
  await server.member({
    name: 'Uzakta',
    status: 'suspended',
    suspendedUntil: '2099-01-01T00:00:00.000Z',
    ...department,
  });

  const recordedAt = new Date().toISOString();
  for (const [metric, value] of Object.entries({ steps: 4200, water: 6, sleep: 7.5 })) {
    const reading = { id: metric, userId: can.id, metric, value, unit: 'unit', source: 'phone', recordedAt };
    await can.post('/endpoints/health_metric.php?action=upsert', reading);
  }
  const today = dayOf(Date.now(), 'Europe/Istanbul');
  for (const [daysAgo, points] of [
    [0, 1],
    [29, 10],
    [30, 100],
    [364, 1000],
    [365, 10_000],
  ] as const) {
    await server.db
      .insertInto('points')
      .values({ owner: can.id, day: addDays(today, -daysAgo), points })
      .execute();
  }

  const nothing = { gunlukScore: 0, aylikScore: 0, yillikScore: 0, toplamScore: 0, adim: 0, su: 0, uykuSaat: 0 };
  expect((await manager.get(`/kurumsal/${manager.companyId}/calisanlar`)).body).toEqual([
    {
      ...{ id: can.id, sirketId: manager.companyId, ad: 'Can', email: 'can@gun.example' },
      ...{ ulke: 'Germany', departman: 'Satış', adim: 4200, su: 6, uykuSaat: 7.5 },
      ...{ gunlukScore: 1, aylikScore: 11, yillikScore: 1111, toplamScore: 11_111 },
    },
    expect.objectContaining({
      ...{ ad: 'Ece', ulke: '-', departman: 'Genel', departmanKey: 'app.stored.department' },
      ...nothing,
    }),
  ]);
});

test('the demo user has a company without anything in it, and no session', async () => {
  for (const id of ['0', 'demo-kurumsal']) {
    expect(await get(`/kurumsal/${id}`)).toEqual({ status: 200, body: {} });
    expect(await get(`/kurumsal/${id}/calisanlar`)).toEqual({ status: 200, body: [] });
    expect(await get(`/kurumsal/${id}/davetler`)).toEqual({ status: 200, body: { davetler: [] } });
    expect(await post(`/kurumsal/${id}/davetler`, {})).toEqual({ status: 200, body: { success: false } });
  }
});
