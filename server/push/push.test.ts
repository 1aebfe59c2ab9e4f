import { importJWK, jwtVerify } from 'jose';
import { afterAll, expect, test } from 'vitest';
import { startPushService } from '../testing/pushService.ts';
import { startServer } from '../testing/testServer.ts';
import { isPublicEndpoint, lookupPublic } from './endpoints.ts';
import { sendPush } from './sendPush.ts';

const { pushStandIn, received, aSubscription, stop } = await startPushService();
afterAll(stop);
const server = await startServer({ pushStandIn });

const register = (phone: { post: Awaited<ReturnType<typeof server.member>>['post'] }, pushToken: string) =>
  phone.post('/api/push/register', { pushToken, platform: 'android', appBuild: '1', deviceName: 'Chrome' });

test('a message reaches the phones of its user alone, and only they can read it', async () => {
  const [ayse, mehmet] = [await server.member(), await server.member()];
  const [first, second, others] = [aSubscription(), aSubscription(), aSubscription()];
  for (const { pushToken } of [first, second, first]) expect((await register(ayse, pushToken)).status).toBe(200);
  await register(mehmet, others.pushToken);

  const push = {
    title: 'Yeni arkadaş',
    body: 'Mehmet <b>ekledi</b>',
    voiceEventKey: 'x',
    voiceParams: { name: 'Mehmet' },
  };
  const report = { targetUserCount: 1, targetTokenCount: 2, sentCount: 2, failedCount: 0 };
  expect(await sendPush(server, [ayse.id], push)).toEqual(report);
  const message = {
    notification: { title: 'Yeni arkadaş', body: 'Mehmet <b>ekledi</b>' },
    data: { voiceEventKey: 'x', voiceParams: '{"name":"Mehmet"}' },
  };
  expect([first, second, others].map(({ messages }) => messages())).toEqual([[message], [message], []]);

  // The service knows this server by its key.
  const { authorization = '' } = received.find(({ path }) => path === first.path)?.headers ?? {};
  const [, token = '', key] = /^vapid t=(.*), k=(.*)$/.exec(authorization) ?? [];
  expect(key).toBe(server.pushKeys.publicKey);
  const point = Buffer.from(server.pushKeys.publicKey, 'base64url');
  const [x, y] = [point.subarray(1, 33), point.subarray(33)].map((part) => part.toString('base64url'));
  await jwtVerify(token, await importJWK({ kty: 'EC', crv: 'P-256', x, y }, 'ES256'), { audience: pushStandIn });
});

test('each phone gets a push in the language that it last registered with', async () => {
  const member = await server.member();
  const [english, unnamed] = [aSubscription(), aSubscription()];
  for (const { pushToken } of [english, unnamed]) await register(member, pushToken);
  await member.post('/api/push/register?lang=en', { pushToken: english.pushToken });
  await sendPush(server, [member.id], (t) => ({ title: t('app.server.push.friendTitle'), body: 'b' }));
  const titles = [english, unnamed].map(({ messages }) => messages()[0].notification.title);
  expect(titles).toEqual(['New friend', 'Yeni arkadaş']);
});

test('a long message is shortened to what push services take', async () => {
  const member = await server.member();
  const phone = aSubscription();
  await register(member, phone.pushToken);
  await sendPush(server, [member.id], {
    title: 'ğ'.repeat(999),
    body: '水'.repeat(9999),
    voiceMessage: '水'.repeat(9999),
  });
  expect(received.find(({ path }) => path === phone.path)?.body.length).toBeLessThanOrEqual(4096);
  expect(phone.messages()[0].notification.body).toMatch(/^水+$/);
});

test('a phone that is gone gets no more messages, until it registers again', async () => {
  const member = await server.member();
  const [gone, busy] = [aSubscription(410), aSubscription(503)];
  for (const { pushToken } of [gone, busy]) await register(member, pushToken);
  const send = () => sendPush(server, [member.id], { title: 'a', body: 'b' });
  expect(await send()).toMatchObject({ targetTokenCount: 2, failedCount: 2 });
  expect(await send()).toMatchObject({ targetTokenCount: 1, failedCount: 1 });
  await register(member, gone.pushToken);
  expect(await send()).toMatchObject({ targetTokenCount: 2 });
  expect(server.logged.join()).not.toContain(gone.path);
  expect(server.logged.at(-1)).toContain('HTTP 503');
});

test('a phone hears nothing more of whoever signed out on it, or was signed out', async () => {
  const [ayse, mehmet] = [await server.member(), await server.member()];
  const phone = aSubscription();
  const reached = async () =>
    Promise.all(
      [ayse, mehmet].map(async ({ id }) => (await sendPush(server, [id], { title: 'a', body: 'b' })).sentCount),
    );

  await register(ayse, phone.pushToken);
  await register(mehmet, phone.pushToken);
  expect(await reached()).toEqual([0, 1]);
  await ayse.post('/auth/logout', { pushToken: phone.pushToken });
  expect(await reached()).toEqual([0, 1]);
  await mehmet.post('/auth/logout', {});
  expect(await reached()).toEqual([0, 0]);
});

test.each([
  { endpoint: 'https://push.example.com/send/abc', isPublic: true, why: 'a push service' },
  { endpoint: 'http://push.example.com/send/abc', isPublic: false, why: 'no https' },
  { endpoint: 'https://localhost/abc', isPublic: false, why: 'this machine' },
  { endpoint: 'https://printer.local./abc', isPublic: false, why: 'a name of the local network' },
  { endpoint: 'https://database/abc', isPublic: false, why: 'a name of the local network' },
  { endpoint: 'https://0x7f.1/abc', isPublic: false, why: 'this machine, written otherwise' },
  { endpoint: 'https://10.0.0.1/abc', isPublic: false, why: 'a private address' },
  { endpoint: 'https://169.254.169.254/abc', isPublic: false, why: 'the address of cloud secrets' },
  { endpoint: 'https://[::ffff:10.0.0.1]/abc', isPublic: false, why: 'a private address in another form' },
  { endpoint: 'no address', isPublic: false, why: 'no address' },
])('$endpoint is taken as an endpoint: $isPublic ($why)', ({ endpoint, isPublic }) => {
  expect(isPublicEndpoint(endpoint)).toBe(isPublic);
});

test('an endpoint is refused, and its name not followed into a private network', async () => {
  const member = await server.member();
  const { keys } = JSON.parse(aSubscription().pushToken);
  // PostgreSQL stores no null character, and not every long text as a key.
  const addresses = [
    'https://10.0.0.1/',
    'https://push.example.com/\0',
    `https://push.example.com/${'ğ'.repeat(1900)}`,
  ];
  const tokens = addresses.map((endpoint) => JSON.stringify({ endpoint, keys }));
  for (const pushToken of [...tokens, '{"endpoint":', 'native-token']) {
    expect(await register(member, pushToken)).toMatchObject({ status: 400, body: { success: false } });
  }
  const found = new Promise((resolve) =>
    lookupPublic('localhost', {}, (error, address) => resolve({ error, address })),
  );
  expect(await found).toEqual({ error: expect.any(Error), address: '' });
});
