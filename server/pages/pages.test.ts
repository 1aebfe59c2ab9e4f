import { sql } from 'kysely';
import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';
import { LEGAL_PAGES } from './legalPages.ts';

const server = await startServer();

const open = async (path: string, form?: Record<string, string>, { url } = server) => {
  const response = await fetch(url + path, { method: form ? 'POST' : 'GET', body: form && new URLSearchParams(form) });
  return { status: response.status, type: response.headers.get('content-type'), text: await response.text() };
};

test.each(Object.keys(LEGAL_PAGES))(
  '%s tells what the operator must still fill in, and nothing made up, in both languages',
  async (path) => {
    const company = { ...server.settings.company, tradeName: 'Örnek <script>A.Ş.</script>' };
    const filled = await startServer({ company });
    for (const [lang, own, other] of [
      ['tr', 'Hizmeti sunan', 'provides'],
      ['de', 'Who provides the service', 'Hizmeti'],
    ]) {
      const empty = await open(`${path}?lang=${lang}`);
      expect(empty).toMatchObject({ status: 200, type: 'text/html; charset=utf-8' });
      expect(empty.text).toContain('<mark>COMPANY_NAME');
      const { text } = await open(`${path}?lang=${lang}`, undefined, filled);
      expect(text).toContain('Örnek &lt;script&gt;A.Ş.&lt;/script&gt;');
      expect(text).toContain(own);
      expect(text).not.toMatch(`COMPANY_NAME|${other}`);
    }
  },
);

test('the operator can show legal pages of its own', async () => {
  const { url } = await startServer({ legalSiteUrl: 'https://legal.example' });
  const response = await fetch(`${url}/on-bilgilendirme-formu.php`, { redirect: 'manual' });
  expect(response.headers.get('location')).toBe('https://legal.example/on-bilgilendirme-formu.php');
});

const deletionCode = async (email: string) => /: (\d{6})\n/.exec(await server.mailTo(email))?.[1] ?? '';
const deletionPage = (form: Record<string, string>) => open('/account-deletion', form);

test('an account and all that belongs to it is deleted with the code that was mailed', async () => {
  const member = await server.member({ email: 'giden@example.com', emailProvenAt: '2026-01-01T00:00:00.000Z' });
  const at = '2026-03-25T18:00:00.000Z';
  const drink = { id: 'a', title: 'Ihlamur', amountLabel: '1', emoji: '🍵', calories: 2, createdAt: at, updatedAt: at };
  await member.post('/endpoints/custom_beverage.php?action=save', drink);
  await member.post('/saveScore.php', { points: 5, lifetime: 5 });
  const company = { vergi_no: '', yetkili_ad_soyad: 'B', yetkili_telefon: '1', adres: 'C', calisan_sayisi: 2 };
  const kept = { ...company, sirket_adi: 'A', yetkili_email: 'ik@example.com' };
  const companyId = (await server.phone().post('/kurumsal/kayit.php', kept)).body.id;
  const manager = await server.member({ email: 'ik@example.com', companyRole: 'manager', companyId });
  await manager.post(`/kurumsal/${companyId}/davetler`, { adSoyad: 'Giden', email: 'giden@example.com' });

  const known = await deletionPage({ email: ' Giden@example.com' });
  const unknown = await deletionPage({ email: '<b>@example.com' });
  expect(unknown.text).toBe(known.text.replaceAll('giden@', '&lt;b&gt;@'));
  expect(await server.mailTo('<b>@example.com')).toBe('');

  const code = await deletionCode('giden@example.com');
  const wrong = await deletionPage({ email: 'giden@example.com', code: code === '000000' ? '000001' : '000000' });
  expect(wrong.text).toContain('Kod yanlış');
  expect((await member.get('/endpoints/custom_beverage.php?action=list')).body.entries).toHaveLength(1);

  expect((await deletionPage({ email: 'giden@example.com', code })).text).toContain('silindi');
  const gone = await member.get('/endpoints/custom_beverage.php?action=list');
  expect(gone).toMatchObject({ status: 401, body: { reason: 'account_deleted' } });
  const unknownSession = await server.phone('expired').get('/endpoints/custom_beverage.php?action=list');
  expect(unknownSession).toEqual({ status: 401, body: { success: false, message: expect.any(String) } });
  // Not by introspection, which also looks at the schemas that other tests are just dropping.
  const tables = server.settings.databaseUrl
    ? sql<{ name: string }>`select tablename as name from pg_tables where schemaname = current_schema()`
    : sql<{ name: string }>`select name from sqlite_master where type = 'table'`;
  const { rows: names } = await tables.execute(server.db);
  expect(names.length).toBeGreaterThan(10);
  for (const { name } of names) {
    const rows = await sql`select * from ${sql.table(name)}`.execute(server.db);
    expect(JSON.stringify(rows), name).not.toMatch(`giden@example|"${member.id}"|Ihlamur`);
  }
});

test('a company goes with its manager, and its employees stay', async () => {
  const proven = { emailProvenAt: '2026-01-01T00:00:00.000Z' };
  const company = { sirket_adi: 'A', yetkili_ad_soyad: 'B', yetkili_telefon: '1', adres: 'C', calisan_sayisi: 2 };
  await server.member({ email: 'patron@example.com', ...proven });
  const { body } = await server
    .phone()
    .post('/kurumsal/kayit.php', { ...company, yetkili_email: 'patron@example.com' });
  const employee = await server.member({ companyId: body.id, companyRole: 'employee', department: 'Satış' });
  await deletionPage({ email: 'patron@example.com' });
  await deletionPage({ email: 'patron@example.com', code: await deletionCode('patron@example.com') });
  expect((await employee.get(`/kurumsal/${body.id}`)).status).toBe(403);
  const left = server.db.selectFrom('companies').select('id').where('id', '=', body.id);
  expect(await left.execute()).toEqual([]);
  const { body: profile } = await employee.post('/profile/update', { name: 'Can' });
  expect(profile).toMatchObject({ userType: 'individual', sirketId: null, kurumsalUye: false });
});

test('who was shut out can have the records deleted, but not come back', async () => {
  await server.member({ email: 'yasakli@example.com', name: 'Kötü', status: 'banned' });
  await deletionPage({ email: 'yasakli@example.com' });
  await deletionPage({ email: 'yasakli@example.com', code: await deletionCode('yasakli@example.com') });
  const again = { name: 'Kötü', email: 'yasakli@example.com', password: 'gizli1' };
  expect((await server.phone().post('/register', again)).status).toBe(409);
  expect(JSON.stringify(await server.db.selectFrom('accounts').selectAll().execute())).not.toContain('Kötü');
});

test('a page that fails says so in plain words', async () => {
  for (let i = 0; i < 5; i++) await deletionPage({ email: 'cok@example.com' });
  const refused = await deletionPage({ email: 'cok@example.com' });
  expect(refused).toMatchObject({ status: 429, type: 'text/html; charset=utf-8' });
  expect((await open('/account-deletion', { nothing: '1' })).status).toBe(400);
});
