/*
 * Checks the donation's price and the path of a payment from its start to the returning link,
 * against a fake backend that answers by endpoint name. The link cases hold the central rule: what
 * a link claims never decides the outcome, only the server's `status` does. Session, translations
 * and `location` are set up first because the services read them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { navigationRef } from '../../core/navigation/routes.ts';
import { startBackend } from '../../core/records/testing.ts';
import { setUserToken, startSession } from '../../core/session/session.ts';
import { hesaplaYemekBagisi } from './donationRules.ts';
import { followCallback, showReturnedPayment, startDonation } from './donationService.ts';

// `vi.hoisted` runs before the imports above are evaluated, so modules that read `location` while
// loading find it.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
// Each text is its own key, so the tests can compare messages without a catalogue.
vi.mock('../../core/i18n/i18n.ts', () => ({
  i18n: { t: (key: string) => key, language: 'en' },
  textsReady: async () => {},
}));

beforeEach(async () => {
  // The payment client sends nothing without a token, and the user's id is part of the key under
  // which the open payment is stored.
  await startSession({ id: '7', email: 'deniz@example.com', name: 'Deniz' });
  await setUserToken('token');
});

// Mixed food: 55 + 75.6 + 27.6 = 158.2, rounded to 160. The pizza reaches 738 and is capped at
// 450. "Fruit drink" matches two kinds, 55 - 10 - 15 = 30, and is raised to the minimum of 40.
test.each([
  ['Karisik yemek', 420, 230, 160],
  ['Hamburger', 550, 250, 220],
  ['Meyve salatasi', 90, 200, 85],
  ['Pizza', 3000, 900, 450],
  ['Fruit drink', 0, undefined, 40],
])('%s of %i kcal and %s g is worth %i lira', (food, calories, estimatedPortionGrams, amount) => {
  expect(hesaplaYemekBagisi({ food, calories, estimatedPortionGrams }).amount).toBe(amount);
});

const link = (query: string) => `velmora://payment/callback?${query}`;
const donation = { food: 'Pide', calories: 500, amount: 160, estimatedMinutes: 120, charityName: 'UNICEF' };

// None of these answers has the status 'paid' or 'cancelled', so each leaves the payment
// unconfirmed. In the last one `success` alone even makes `basarili` true in the reply, which
// still doesn't count as paid.
test.each([
  { why: 'the server knows better', answer: { success: true, basarili: false, status: 'pending' } },
  { why: 'the server is out of reach', answer: 502 },
  { why: 'the reply says only that it was answered', answer: { success: true } },
])('a link that says "paid" is not believed: $why', async ({ answer }) => {
  startBackend({ odemeDurumu: answer });
  const result = await followCallback(link('success=1&odemeId=A&message=Paid'), { odemeId: 'A' });
  expect(result).toMatchObject({ basarili: false, unconfirmed: { odemeId: 'A' } });
  expect(result?.mesaj).toBeUndefined();
});

test('a link that starts the app shows the paid donation once; another payment’s link shows nothing', async () => {
  const navigate = vi.spyOn(navigationRef, 'navigate').mockReturnValue();
  const sent = startBackend({
    odemeBaslat: { success: true, odemeId: 'A' },
    odemeDurumu: { success: true, status: 'paid' },
  });
  await startDonation(donation);
  expect(sent[0]?.body).toEqual({ amount: 160, kisiler: [], adet: 0, charityName: 'UNICEF' });
  // The stored payment is A, so this link is turned away before the server is asked.
  await showReturnedPayment(link('success=1&odemeId=older'));
  expect(navigate).not.toHaveBeenCalled();
  await showReturnedPayment(link('success=TRUE&odemeId=A'));
  // The first link settled the payment and removed it from the store, so this one finds nothing to
  // show.
  await showReturnedPayment(link('success=TRUE&odemeId=A'));
  expect(navigate.mock.calls).toMatchObject([['OdemeSonuc', { basarili: true, odemeId: 'A' }]]);
});

test('a start that fails is tried once more', async () => {
  const sent = startBackend({ odemeBaslat: 502 });
  expect(await startDonation(donation)).toMatchObject({ failure: { mesaj: 'app.nutrition.payment.unreachable' } });
  expect(sent).toHaveLength(2);
});
