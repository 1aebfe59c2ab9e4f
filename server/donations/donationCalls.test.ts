import { afterAll, expect, test } from 'vitest';
import { startPaymentProvider } from '../testing/standIns.ts';
import { startServer } from '../testing/testServer.ts';

const provider = await startPaymentProvider();
afterAll(provider.stop);
const server = await startServer(provider.settings);
const withoutProvider = await startServer();

async function begin() {
  const donor = await server.member();
  const { body } = await donor.post('/odemeBaslat.php', { amount: 160, kisiler: [], adet: 0, charityName: 'UNICEF' });
  const { odemeId } = body;
  return {
    donor,
    started: body,
    checkout: provider.last(),
    ask: async (path: string, who = donor) => (await who.post(path, { odemeId })).body,
    stored: () => server.db.selectFrom('donations').selectAll().where('id', '=', odemeId).executeTakeFirstOrThrow(),
  };
}

test('a signed webhook marks the donation paid, once, with its amount, charity and donor', async () => {
  const { donor, started, checkout, ask, stored } = await begin();
  expect(started).toMatchObject({ success: true, basarili: true, paymentPageUrl: checkout.url });
  expect(checkout).toMatchObject({ amount_total: 16_000, currency: 'try' });
  expect(await ask('/odemeDurumu.php')).toMatchObject({ success: true, basarili: false, status: 'pending' });

  expect(await provider.notify(server.url, provider.pay(checkout))).toBe(200);
  const paid = await stored();
  expect(paid).toMatchObject({ status: 'paid', amountKurus: 16_000, charityName: 'UNICEF', donor: donor.id });
  await provider.notify(server.url, checkout);
  await provider.notify(server.url, { ...checkout, status: 'expired', payment_status: 'unpaid' });
  expect(await stored()).toEqual(paid);
  expect(await ask('/odemeIptal.php')).toMatchObject({ success: false, status: 'paid' });
});

test('a forged webhook, or one of another amount, pays nothing', async () => {
  const { checkout, ask } = await begin();
  const claimed = { ...checkout, payment_status: 'paid' as const };
  expect(await provider.notify(server.url, claimed, 'guessed')).toBe(400);
  await provider.notify(server.url, { ...claimed, amount_total: 100 });
  expect(await ask('/odemeDurumu.php')).toMatchObject({ basarili: false });
});

test('without a webhook the provider is asked; a stranger learns and changes nothing', async () => {
  const { checkout, ask } = await begin();
  const stranger = await server.member();
  expect(await ask('/odemeIptal.php', stranger)).toMatchObject({ success: false });
  expect(checkout.status).toBe('open');
  provider.pay(checkout);
  expect(await ask('/odemeIptal.php')).toMatchObject({ success: false, status: 'paid' });
  expect(await ask('/odemeDurumu.php')).toMatchObject({ basarili: true });
  expect(await ask('/odemeDurumu.php', stranger)).toMatchObject({ success: false, basarili: false });
});

test('a cancelled or abandoned donation ends unpaid, and its page is closed', async () => {
  const cancelled = await begin();
  expect(await cancelled.ask('/odemeIptal.php')).toMatchObject({ success: true, status: 'cancelled' });
  expect(cancelled.checkout.status).toBe('expired');
  const abandoned = await begin();
  abandoned.checkout.status = 'expired';
  expect(await abandoned.ask('/odemeDurumu.php')).toMatchObject({ basarili: false, status: 'cancelled' });
});

test.each([
  { where: server, sent: { amount: 0 }, why: 'no amount' },
  { where: server, sent: { amount: 10_001 }, why: 'too much' },
  { where: server, sent: { amount: 50, charityName: 'My own account' }, why: 'an unknown charity' },
  { where: withoutProvider, sent: { amount: 50 }, why: 'no provider' },
])('refused with a message: $why', async ({ where, sent }) => {
  const before = provider.checkouts.length;
  const reply = await (await where.member()).post('/odemeBaslat.php', sent);
  expect(reply).toMatchObject({ status: 200, body: { success: false, mesaj: expect.stringMatching(/ /) } });
  expect(provider.checkouts).toHaveLength(before);
});
