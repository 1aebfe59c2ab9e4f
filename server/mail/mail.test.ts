import type { AddressInfo } from 'node:net';
import { SMTPServer, type SMTPServerOptions } from 'smtp-server';
import { afterAll, expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
const administrator = await server.member({ role: 'admin' });

/** A mail server that lets one user in and keeps what it takes. */
async function startMailServer(options: SMTPServerOptions) {
  const taken: string[] = [];
  const mailServer = new SMTPServer({
    onAuth: ({ username, password }, _session, done) =>
      username === 'velmora' && password === ' gizli ' ? done(null, { user: username }) : done(new Error('Wrong')),
    onData: async (stream, _session, done) => {
      taken.push(Buffer.concat(await stream.toArray()).toString());
      done();
    },
    ...options,
  });
  await new Promise<void>((resolve) => mailServer.listen(0, '127.0.0.1', resolve));
  afterAll(() => new Promise<void>((resolve) => mailServer.close(resolve)));
  return { taken, smtpPort: (mailServer.server.address() as AddressInfo).port };
}

const settings = {
  smtpHost: '127.0.0.1',
  smtpPort: 587,
  smtpUsername: 'velmora',
  smtpPassword: ' gizli ',
  smtpEncryption: 'none',
  fromEmail: 'bilgi@velmora.example',
  fromName: 'Velmora',
  updatedBy: 'admin-dashboard',
};
const save = (change: object) => administrator.post('/admin/email-settings', { ...settings, ...change });
const mail = { to: 'deniz@example.com', subject: 'Kod', text: 'Kodunuz: 123456 <b>' };

test('without a mail server a mail becomes a file, and the log does not tell what it says', async () => {
  await server.sendMail(mail);
  expect(await server.mailTo('deniz@example.com')).toBe('To: deniz@example.com\nSubject: Kod\n\nKodunuz: 123456 <b>\n');
  expect(server.logged.join()).toContain('/mails/');
  expect(server.logged.join()).not.toMatch(/123456|deniz/);
});

test('mails go through the server that an administrator has set, whose password nobody gets back', async () => {
  const empty = { success: true, configured: false };
  expect((await administrator.get('/admin/email-settings')).body).toEqual(empty);
  const { taken, smtpPort } = await startMailServer({ disabledCommands: ['STARTTLS'], allowInsecureAuth: true });
  expect(await save({ smtpPort })).toEqual({ status: 200, body: { success: true, updatedAt: expect.any(String) } });
  expect((await save({ smtpPort, smtpPassword: '' })).status).toBe(200); // keeps the stored one

  const { updatedBy: _, ...shown } = settings;
  expect((await administrator.get('/admin/email-settings')).body).toEqual({
    ...{ ...shown, success: true, smtpPort, smtpPassword: '********' },
    ...{ configured: true, updatedAt: expect.any(String) },
  });
  expect(JSON.stringify(await server.db.selectFrom('serviceSettings').selectAll().execute())).not.toContain('gizli');

  await server.sendMail(mail);
  expect(taken).toHaveLength(1);
  expect(taken[0]).toMatch(/^From: Velmora <bilgi@velmora.example>\r\nTo: deniz@example.com\r\nSubject: Kod\r\n/m);
  expect(taken[0]).toMatch(/Content-Type: text\/plain.*\r\n\r\nKodunuz: 123456 <b>/s);
});

test('the panel tells since when no mail goes out, until one is taken or the settings are saved', async () => {
  let refused = '';
  let reason = '5.1.1 Unknown';
  const answer = (command: string) => (refused === command ? new Error(reason) : null);
  const { smtpPort } = await startMailServer({
    ...{ disabledCommands: ['STARTTLS'], allowInsecureAuth: true },
    onAuth: ({ username }, _, done) => done(answer('AUTH'), { user: username }),
    onMailFrom: (_address, _session, done) => done(answer('MAIL FROM')),
    onRcptTo: (_address, _session, done) => done(answer('RCPT TO')),
  });
  const failingSince = async () => (await administrator.get('/admin/email-settings')).body.failingSince;
  const send = () => server.sendMail(mail).catch(() => 'failed');
  await save({ smtpPort });

  refused = 'RCPT TO'; // one address that does not exist
  expect([await send(), await failingSince()]).toEqual(['failed', undefined]);
  for (const command of ['RCPT TO', 'MAIL FROM']) {
    [refused, reason] = [command, '5.7.1 Relay access denied'];
    expect([await send(), await failingSince()]).toEqual(['failed', expect.stringMatching(/^20.*Z$/)]);
    refused = '';
    expect([await send(), await failingSince()]).toEqual([undefined, undefined]);
  }

  refused = 'AUTH'; // the password has changed
  await server.member({ email: 'ece@example.com' });
  await server.phone().post('/auth/forgot-password/request', { email: 'ece@example.com' });
  await expect.poll(failingSince).toBeTruthy();
  const since = await failingSince();
  expect([await send(), await failingSince()]).toEqual(['failed', since]);
  refused = '';
  await save({ smtpPort });
  expect(await failingSince()).toBeUndefined();
});

test('the log does not tell to whom a mail could not go', async () => {
  const onRcptTo: SMTPServerOptions['onRcptTo'] = ({ address }, _, done) => done(new Error(`Who is ${address}?`));
  const { smtpPort } = await startMailServer({ onRcptTo, disabledCommands: ['STARTTLS'], allowInsecureAuth: true });
  await save({ smtpPort });
  const registration = { name: 'Ayşe', email: 'kimse@example.com', password: 'gizli1' };
  const { status, body } = await server.phone().post('/register', registration);
  const told = { success: false, message: expect.any(String), mailMessage: expect.any(String) };
  expect({ status, ...body }).toEqual({ status: 503, ...told });
  expect(server.logged.join()).toContain('could not be mailed');
  expect(server.logged.join()).not.toContain('kimse@');
});

test.each([
  { change: { smtpEncryption: 'starttls' }, reason: 'Şifreleme', why: 'an unknown word for the encryption' },
  { change: { fromEmail: 'velmora' }, reason: 'gönderen', why: 'a bad sender' },
  { change: { smtpPort: 70_000 }, reason: '70000 numaralı port', why: 'an impossible port' },
  { change: { smtpHost: 'smtp.yok.invalid' }, reason: 'smtp.yok.invalid', why: 'a host that does not exist' },
  { change: { smtpPort: 1 }, reason: '1 numaralı port', why: 'a port where nothing answers' },
  { change: { smtpPassword: 'gizli' }, reason: 'şifreyi kabul etmedi', why: 'a wrong password' },
  { change: { smtpEncryption: 'tls' }, reason: 'güvenli bağlantı', why: 'a server without STARTTLS' },
  { change: { smtpEncryption: 'ssl' }, reason: 'güvenli bağlantı', why: 'a port that does not begin with TLS' },
])('settings are refused for $why, and the former ones stay', async ({ change, reason }) => {
  const { taken, smtpPort } = await startMailServer({ disabledCommands: ['STARTTLS'], allowInsecureAuth: true });
  await save({ smtpHost: '' });
  for (const former of ['files', 'a mail server'] as const) {
    const refused = { status: 400, body: { success: false, message: expect.stringContaining(reason) } };
    expect(await save({ smtpPort, ...change })).toEqual(refused);
    await server.sendMail({ ...mail, to: 'once@example.com' });
    expect(taken).toHaveLength(former === 'files' ? 0 : 1);
    await save({ smtpPort });
  }
  expect(server.logged.join()).not.toContain('gizli');
});

test('without a host the mails become files again', async () => {
  const { smtpPort } = await startMailServer({ disabledCommands: ['STARTTLS'], allowInsecureAuth: true });
  await save({ smtpPort });
  expect((await save({ smtpHost: ' ', fromEmail: '' })).body.success).toBe(true);
  expect((await administrator.get('/admin/email-settings')).body).toEqual({ success: true, configured: false });
  await server.sendMail({ ...mail, to: 'dosya@example.com' });
  expect(await server.mailTo('dosya@example.com')).toContain('123456');
});
