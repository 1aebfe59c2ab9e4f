/*
 * Checks through HTTP requests how the server asks outside services, stores their replies, limits
 * the asking and reports failures. One local service plays all of them: a test sets answer, sends
 * its requests, then looks at the replies, at asked or at the log. Most tests share one server,
 * and with it the stored replies and the counted tries, so a new test needs a question that no
 * other has asked. Because answer and asked are shared too, the tests have to run one after
 * another.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startOutsideService } from '../testing/outsideService.ts';
import { startServer } from '../testing/testServer.ts';
import { askOnce } from './askOutside.ts';

/** Every outside service: keeps what it was asked, and returns what a test has prepared. */
let asked: URL[] = [];
let answer: (url: URL) => { status?: number; body: unknown };
const { url, stop } = await startOutsideService((request, _body, reply) => {
  // A request carries only path and query, so URL needs some base to parse it; this host is never
  // contacted.
  const url = new URL(request.url ?? '', 'http://outside');
  asked.push(url);
  const { status = 200, body } = answer(url);
  // A string goes out as it is, which lets a test send a body that is no JSON.
  reply.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body));
});
afterAll(stop);
beforeEach(() => {
  asked = [];
});

const server = await startServer({
  translationUrl: url,
  directionsUrl: `${url}/route`,
  directionsKey: 'secret-key',
  openFoodFactsUrl: url,
  upcItemDbUrl: url,
});
const { get } = server.phone();

/** A server that has all outside services at one address. */
const withServicesAt = (url: string) =>
  startServer({
    ...{ translationUrl: url, directionsUrl: url, directionsKey: 'a-key', openFoodFactsUrl: url, upcItemDbUrl: url },
    ...{ aiUrl: url, aiKey: 'a-key', paymentUrl: url, paymentKey: 'a-key' },
    ...{ googleUrl: url, googleClientId: 'velmora', googleClientSecret: 'a-key' },
  });
const closed = await startOutsideService(() => undefined);
// Stopped at once, so that its address stays known while nobody listens there: a connection is
// refused.
closed.stop();
const failing = { 'HTTP 401': await withServicesAt(url), ECONNREFUSED: await withServicesAt(closed.url) };

const translate = (q: string, tl = 'de') =>
  get(`/translate_a/single?${new URLSearchParams({ client: 'gtx', sl: 'en', tl, dt: 't', q })}`);

test.each(['HTTP 401', 'ECONNREFUSED'] as const)(
  'the log says %s of each service that fails so, and no address, key or question',
  async (code) => {
    // The reply repeats the key on purpose: if the server logged the message of the service, the
    // last check would find it. On the closed address this answer is never used.
    answer = () => ({ status: 401, body: { error: { message: 'Wrong key: a-key' } } });
    const { member, logged } = failing[code];
    const { get, post } = await member();
    logged.length = 0; // without a build, a server says so at its start
    // One request for each of the seven services that withServicesAt sets.
    const replies = [
      await get('/translate_a/single?tl=de&q=Ayran'),
      await get('/maps/api/directions/json?origin=41.01,28.97&destination=41.02,28.98'),
      await get('/api/v2/product/8690504012345.json'),
      await get('/prod/trial/lookup?upc=8690504012345'),
      await post('/ai/barcode-nutrition-draft', { barcode: '8690504012345', name: 'Ayran' }),
      await post('/odemeBaslat.php', { amount: 50 }),
      await post('/auth/social/google/native', { idToken: 'a-token' }),
    ];
    expect(replies.map(({ body }) => body.success)).toEqual(replies.map(() => false));
    // Comparing whole lists also checks the count: seven failures must give exactly seven lines.
    expect(logged.map((line) => JSON.parse(line).err.code)).toEqual(replies.map(() => code));
    expect(logged.join()).not.toMatch(/127\.0\.0\.1|a-key|Ayran|8690504|41\.01|a-token/);
  },
);

test('a text is translated once for everybody, and asked for again when that failed', async () => {
  answer = () => ({ body: 'no JSON' });
  expect((await translate('Water & tea')).status).toBe(502);
  answer = () => ({ status: 500, body: {} });
  expect((await translate('Water & tea')).status).toBe(502);
  // Sends language and text back, which shows that the & survived the encoding of the query.
  answer = (url) => ({ body: [[[`${url.searchParams.get('tl')}:${url.searchParams.get('q')}`, 'x']], null, 'en'] });
  for (let time = 0; time < 2; time++) {
    expect(await translate('Water & tea')).toEqual({ status: 200, body: [[['de:Water & tea', 'x']], null, 'en'] });
  }
  expect((await translate('Water & tea', 'fr')).body[0][0][0]).toBe('fr:Water & tea');
  // Five requests, four questions outside: no JSON, HTTP 500, the first good reply, and French.
  // The second good reply came from the store.
  expect(asked).toHaveLength(4);
});

test('a route is asked for with the key of the server, and not kept', async () => {
  answer = () => ({ body: { status: 'OK', routes: [{ legs: [] }] } });
  const path =
    '/maps/api/directions/json?origin=41.01,28.97&destination=41.02,-28.98&mode=walking&key=&alternatives=false';
  for (let time = 0; time < 2; time++) {
    expect(await get(path)).toEqual({ status: 200, body: { status: 'OK', routes: [{ legs: [] }] } });
  }
  // Two entries show both that the route was asked for again and that the empty key in the path
  // gave way to the server's own.
  expect(asked.map(({ searchParams }) => searchParams.get('key'))).toEqual(['secret-key', 'secret-key']);
  // The refusal comes with HTTP 200 and passes through to the phone, but the log may hold its
  // status only, as the message names the key.
  answer = () => ({ body: { status: 'REQUEST_DENIED', error_message: 'secret-key is no key' } });
  expect((await get(path)).body.status).toBe('REQUEST_DENIED');
  expect(server.logged.at(-1)).toContain('REQUEST_DENIED');
  expect(server.logged.at(-1)).not.toMatch(/secret-key|41\.01/);
  expect((await get('/maps/api/directions/json?origin=home&destination=41,28')).status).toBe(400);
  expect(JSON.stringify(await server.db.selectFrom('outsideReplies').selectAll().execute())).not.toContain('41.01');
});

test.each([
  {
    path: '/api/v2/product/8690504012345.json',
    found: { status: 1, product: { product_name: 'Ayran' } },
    none: { status: 0 },
  },
  { path: '/prod/trial/lookup?upc=8690504012345', found: { items: [{ title: 'Ayran' }] }, none: { items: [] } },
])('$path is asked for once, known or unknown', async ({ path, found, none }) => {
  answer = () => ({ body: found });
  for (let time = 0; time < 2; time++) expect(await get(path)).toEqual({ status: 200, body: found });
  answer = () => ({ body: none });
  // Another number, since the stored reply for the first one would hide the new answer.
  const unknown = path.replace('8690504012345', '86905040');
  for (let time = 0; time < 2; time++) expect((await get(unknown)).status).toBe(404);
  expect(asked).toHaveLength(2);
  // The product path takes digits only, so no route matches (404); the lookup does match, and its
  // query is refused (400). Neither reaches the service.
  expect((await get(path.replace('8690504012345', '..%2f..%2fsecret'))).status).toBeOneOf([400, 404]);
  expect(asked).toHaveLength(2);
});

test('the cache has an end: the replies that would end first make room', async () => {
  const ask = (question: string, days: number) => askOnce(server.db, question, async () => ({ reply: days, days }), 2);
  // Translations from earlier tests last far longer than four days and would take both places.
  await server.db.deleteFrom('outsideReplies').execute();
  for (const days of [2, 3, 1, 4]) await ask(`for ${days}`, days);
  const kept = await server.db.selectFrom('outsideReplies').select('question').orderBy('question').execute();
  // With room for two, the replies that end last stay. Dropping the oldest written would have left
  // 1 and 4 instead.
  expect(kept.map(({ question }) => question)).toEqual(['for 3', 'for 4']);
});

test('a reply of many megabytes is neither kept nor passed on', async () => {
  answer = () => ({ body: { product: { product_name: 'x'.repeat(5_000_000) } } });
  expect((await get('/api/v2/product/555555.json')).status).toBe(502);
});

test('a public database is not asked more often than it allows', async () => {
  answer = () => ({ body: { product: { product_name: 'Ayran' } } });
  const statuses = [];
  // Twelve different barcodes, because a stored reply costs no try.
  for (let i = 0; i < 12; i++) statuses.push((await get(`/api/v2/product/10000${i}.json`)).status);
  expect(statuses).toContain(429);
  // Ten is what one address may ask in a minute. Earlier tests may have used some of it, hence an
  // upper bound and no exact number.
  expect(asked.length).toBeLessThanOrEqual(10);
});

test('without a service the app is told in the way that it knows', async () => {
  const without = (await startServer()).phone();
  expect((await without.get('/translate_a/single?tl=de&q=Water')).status).toBe(404);
  // Here the refusal stands in the body under HTTP 200, the form in which the directions service
  // itself refuses.
  const route = await without.get('/maps/api/directions/json?origin=41,28&destination=41,29');
  expect(route).toMatchObject({ status: 200, body: { status: 'REQUEST_DENIED' } });
});
