import { afterAll, expect, test } from 'vitest';
import { hashPassword } from '../accounts/passwords.ts';
import { keepCompany } from '../companies/companies.ts';
import { learnFood } from '../foods/learntFoods.ts';
import { mailServerCalls } from '../mail/mailServer.ts';
import { startPushService } from '../testing/pushService.ts';
import { startServer } from '../testing/testServer.ts';
import { adminCalls } from './adminCalls.ts';
import { addMonths } from './moderation.ts';

const pushService = await startPushService();
afterAll(pushService.stop);
const server = await startServer({ pushStandIn: pushService.pushStandIn });
const admin = await server.member({ role: 'admin' });
const now = new Date().toISOString();
const passwordHash = await hashPassword('gizli1');

const aCompany = (sirket_adi: string) =>
  keepCompany(
    server.db,
    {
      ...{ sirket_adi, vergi_no: '', adres: 'Sokak 1', calisan_sayisi: 5 },
      ...{ yetkili_ad_soyad: 'Ece', yetkili_email: `${sirket_adi}@firma.example`, yetkili_telefon: '212' },
    },
    now,
  );
const companyId = await aCompany('Firma');
const askers = {
  nobody: server.phone(),
  member: await server.member(),
  employee: await server.member({ companyId, companyRole: 'employee', department: 'Satış' }),
  manager: await server.member({ companyId, companyRole: 'manager' }),
  rival: await server.member({ companyId: await aCompany('Rakip'), companyRole: 'manager' }),
  admin,
};

const act = (userId: string, action: string, months?: number) =>
  admin.post('/api/admin/users/action', { userId, action, months });
const listed = async (id: string) => (await admin.get('/api/users')).body.find((row: { id: string }) => row.id === id);
const login = (email: string) => server.phone().post('/auth/login', { email, login: email, password: 'gizli1' });

test.each<[string, string[]]>([
  ...[...adminCalls, ...mailServerCalls].map(({ name }): [string, string[]] => [name, ['admin']]),
  ['GET /kurumsal/:id', ['employee', 'manager']],
  ['GET /kurumsal/:id/calisanlar', ['manager']],
  ['GET /kurumsal/:id/davetler', ['manager']],
  ['POST /kurumsal/:id/davetler', ['manager']],
])('%s answers only %j', async (name, allowed) => {
  const [method, path = ''] = name.replace(':id', companyId).split(' ');
  const statuses: Record<string, number | string> = {};
  const expected: typeof statuses = {};
  for (const [who, phone] of Object.entries(askers)) {
    const { status } = await (method === 'GET' ? phone.get(path) : phone.post(path, { adSoyad: '', email: '' }));
    statuses[who] = status === 401 || status >= 500 || status === 403 ? status : 'let in';
    expected[who] = allowed.includes(who) ? 'let in' : who === 'nobody' ? 401 : 403;
  }
  expect(statuses).toEqual(expected);
});

test('the list and the detail tell what is known of a member, and no more', async () => {
  const { employee, manager, member } = askers;
  await employee.post('/saveScore.php', { points: 40, lifetime: 40 });
  const data = JSON.stringify({ age: 31, weightKg: 70 });
  const survey = { owner: employee.id, family: 'calorie_goal_survey', key: 'latest', at: now, changedAt: now, data };
  await server.db.insertInto('records').values(survey).execute();
  expect((await admin.get(`/api/admin/users/${employee.id}/detail`)).body.user).toEqual({
    ...{ id: employee.id, username: `uye${employee.id}`, name: 'Deniz', email: expect.any(String), country: '-' },
    ...{ status: 'active', corporate: true, companyId, companyName: 'Firma', department: 'Satış' },
    ...{ score: 40, age: 31, createdAt: expect.any(String), suspendedUntil: null },
  });
  const managedCompany = { name: 'Firma', employees: 1 };
  expect(await listed(manager.id)).toMatchObject({ phone: '212', corporate: true, score: 0, managedCompany });
  expect(await listed(member.id)).toMatchObject({ corporate: false });
  const past = '2020-01-01T00:00:00.000Z';
  const lapsed = await server.member({ usedAt: past, status: 'suspended', suspendedUntil: past });
  expect(await listed(lapsed.id)).toMatchObject({ status: 'inactive', suspendedUntil: null });
  expect((await admin.get('/api/admin/users/9/detail')).status).toBe(404);
});

test.each([
  { action: 'suspend', months: 2, status: 'suspended' },
  { action: 'ban', status: 'banned' },
  { action: 'delete', status: undefined },
])('$action ends the sessions and pushes at once', async ({ action, months, status }) => {
  const email = `${action}@example.com`;
  const member = await server.member({ email, passwordHash });
  await member.post('/api/push/register', { pushToken: pushService.aSubscription().pushToken });
  const tokens = server.db.selectFrom('pushTokens').select('id').where('owner', '=', member.id);
  expect([(await login(email)).status, (await tokens.execute()).length]).toEqual([200, 1]);

  expect((await act(member.id, action, months)).body).toEqual({ success: true });
  expect((await member.get('/goals/calorie')).status).toBe(401);
  expect((await login(email)).body.success).toBe(false);
  expect(await tokens.execute()).toEqual([]);
  expect((await listed(member.id))?.status).toBe(status);
});

test('a ban outlasts a suspension and a deletion', async () => {
  const email = 'banned@example.com';
  const { id } = await server.member({ email, passwordHash });
  await act(id, 'ban');
  expect((await act(id, 'suspend', 1)).status).toBe(409);
  expect((await listed(id)).status).toBe('banned');
  await act(id, 'delete');
  expect(JSON.stringify((await admin.get('/api/users')).body)).not.toContain(email);
  expect((await server.phone().post('/register', { name: 'A', email, password: 'gizli1' })).body.success).toBe(false);
});

test('an administrator can remove another one, but not themselves', async () => {
  const other = await server.member({ role: 'admin' });
  expect((await act(admin.id, 'ban')).status).toBe(409);
  expect((await act(other.id, 'suspend', 4)).status).toBe(400);
  expect((await act('9', 'ban')).status).toBe(404);
  expect((await act(other.id, 'ban')).status).toBe(200);
});

test('a suspension ends on the same day of a later month, or on its last', () => {
  expect(addMonths('2026-11-15T10:00:00.000Z', 3)).toBe('2027-02-15T10:00:00.000Z');
  expect(addMonths('2026-12-31T10:00:00.000Z', 2)).toBe('2027-02-28T10:00:00.000Z');
});

test('later samples average on from an edited food', async () => {
  const sample = { food: 'Pilav', calories: 100, estimatedPortionGrams: 100, confidence: 0.5 };
  const learn = () => learnFood(server.db, { ...sample, ingredients: ['pirinç'], notes: '', model: 'm' }, now);
  await learn();
  const [food] = (await admin.get('/api/admin/ai-foods')).body;
  const path = `/api/admin/ai-foods/${food.id}`;
  for (const bad of [{ name: ' ' }, { averageConfidence: 85 }, { averageCalories: -1 }, { sampleCount: 1.5 }]) {
    expect((await admin.post(path, { ...food, ...bad })).status).toBe(400);
  }
  const edited = { ...food, sampleCount: 3, averageCalories: 300 };
  expect((await admin.post(path, edited)).body.food).toEqual({ ...edited, updatedAt: expect.any(String) });
  await learn();
  expect((await admin.get(path)).body.food).toMatchObject({ sampleCount: 4, averageCalories: 250 });
  await fetch(`${server.url}${path}/delete`, { method: 'POST', headers: { Authorization: `Bearer ${admin.token}` } });
  expect((await admin.get(path)).status).toBe(404);
});

test('a broadcast counts its phones, and the check shows only the end of a token', async () => {
  const broadcast = async () => (await admin.post('/api/admin/push/broadcast', { title: 'A', body: 'B' })).body;
  const check = async (email: string) => (await admin.post('/api/admin/push/debug-user', { email })).body;
  expect(await broadcast()).toMatchObject({ success: false, reason: 'no_active_devices' });

  const member = await server.member({ email: 'push@example.com' });
  const [working, gone] = [pushService.aSubscription(), pushService.aSubscription(410)];
  for (const { pushToken } of [working, gone]) await member.post('/api/push/register', { pushToken });
  const counts = { targetUserCount: 1, targetTokenCount: 2, sentCount: 1, failedCount: 1 };
  expect(await broadcast()).toEqual({ success: true, ...counts });

  const later = pushService.aSubscription();
  await member.post('/api/push/register', { pushToken: later.pushToken });
  expect(await broadcast()).toMatchObject({ success: true, targetTokenCount: 3, sentCount: 2, failedCount: 1 });
  expect([working, later, gone].map(({ messages }) => messages().length)).toEqual([1, 1, 1]); // nobody got it twice

  const found = await check(' PUSH@example.com');
  expect(found).toMatchObject({ tokenCount: 3, activeTokenCount: 2 });
  expect(found.tokens).toContainEqual(expect.objectContaining({ isActive: true, tokenSuffix: working.path.slice(-6) }));
  expect(JSON.stringify(found)).not.toContain(working.path.slice(-7));
  expect(await check('nobody@example.com')).toMatchObject({ success: false, reason: 'user_not_found' });
});
