import { randomUUID } from 'node:crypto';
import type Stripe from 'stripe';
import { z } from 'zod';
import { BAGIS_KURUMLARI, getVarsayilanBagisKurumu } from '../../src/shared/charities.ts';
import type { Db } from '../db/database.ts';
import type { DonationRow } from '../db/schema.ts';
import { type Ask, call } from '../http/calls.ts';
import { type Limit, mayTry } from '../http/limits.ts';
import { malformed, notFound, Refusal } from '../http/refusals.ts';
import { id, maybe, number, text } from '../http/shapes.ts';
import type { TextKey } from '../i18n/texts.ts';
import { codeOf, errorWithCode } from '../outside/askOutside.ts';
import { openProvider } from './provider.ts';

// The card is entered on the provider's hosted page. Only the provider's own word marks a donation as paid: its signed
// webhook, or its answer when this server asks.

const starts: Limit = { name: 'donations', ofAccount: 20, fromAddress: 200, minutes: 60 };
const MAX_LIRA = 10_000;
const CURRENCY = 'try';
/** The provider's minimum is 30 minutes from the request's arrival. */
const OPEN_SECONDS = 31 * 60;

/** The app retries any other status than 2xx, so a refusal is a reply. */
function refuse({ t }: Ask, key: TextKey) {
  return { success: false, basarili: false, message: t(key), mesaj: t(key) };
}

function unreachable(error: Error & Partial<Stripe.errors.StripeError>): never {
  const { statusCode, detail } = error;
  const code = statusCode ? `HTTP ${statusCode}` : codeOf(detail instanceof Error ? detail : error);
  throw new Refusal(502, 'app.server.outsideAway', { code });
}

/** Takes over what the provider says of a checkout. A second word of the same changes nothing. */
async function settle(db: Db, checkout: Stripe.Checkout.Session, now: string): Promise<void> {
  const donation = db.updateTable('donations').where('checkoutId', '=', checkout.id);
  if (checkout.payment_status === 'paid' && checkout.currency === CURRENCY) {
    await donation
      .set({ status: 'paid', paidAt: now })
      .where('status', '!=', 'paid')
      .where('amountKurus', '=', checkout.amount_total ?? 0)
      .execute();
  } else if (checkout.status === 'expired') {
    await donation.set({ status: 'cancelled' }).where('status', '=', 'pending').execute();
  }
}

const start = call('POST /odemeBaslat.php', {
  session: 'user',
  body: z.object({ amount: number, charityName: maybe(text) }),
  async answer(ask) {
    const { amount, charityName = getVarsayilanBagisKurumu().name } = ask.body;
    const amountKurus = Math.round(amount * 100);
    if (amountKurus <= 0 || amount > MAX_LIRA) return refuse(ask, 'app.nutrition.payment.badAmount');
    if (!BAGIS_KURUMLARI.some(({ name }) => name === charityName)) return refuse(ask, 'app.server.malformed');
    const provider = await openProvider(ask.settings);
    if (!provider) return refuse(ask, 'app.server.donationsOff');
    if (!(await mayTry(ask, starts, ask.user.id))) return refuse(ask, 'app.server.tooManyTries');

    const odemeId = randomUUID();
    const callback = `${ask.settings.appOrigin ?? ask.publicUrl}/payment/callback?odemeId=${odemeId}`;
    const product_data = { name: charityName, description: ask.t('app.nutrition.payment.title') };
    const checkout = await provider.checkout.sessions
      .create({
        mode: 'payment',
        submit_type: 'donate',
        client_reference_id: odemeId,
        line_items: [{ quantity: 1, price_data: { currency: CURRENCY, unit_amount: amountKurus, product_data } }],
        payment_intent_data: { metadata: { odemeId, charityName } },
        expires_at: Math.floor(Date.parse(ask.now) / 1000) + OPEN_SECONDS,
        success_url: `${callback}&success=1`,
        cancel_url: `${callback}&success=0`,
      })
      .catch(unreachable);
    await ask.db
      .insertInto('donations')
      .values({
        id: odemeId,
        donor: ask.user.id,
        checkoutId: checkout.id,
        amountKurus,
        charityName,
        status: 'pending',
        createdAt: ask.now,
      })
      .execute();
    return { ...statusReply(ask, 'pending'), basarili: true, odemeId, paymentPageUrl: checkout.url };
  },
});

const STATUS_TEXTS = {
  pending: 'paymentWeb.awaitingStatus',
  paid: 'paymentResult.successTitle',
  cancelled: 'app.nutrition.payment.cancelled',
} as const;

function statusReply({ t }: Ask, status: DonationRow['status']) {
  const message = t(STATUS_TEXTS[status]);
  return { success: true, basarili: status === 'paid', status, message, mesaj: message };
}

type AskOfPayment = Ask<'user', { odemeId: string }>;
type Question = (checkouts: Stripe['checkout']['sessions'], id: string) => Promise<Stripe.Checkout.Session>;

/** The status of the user's own donation. While it is pending, the provider is asked first. */
async function statusAfter(ask: AskOfPayment, question: Question) {
  const own = ask.db
    .selectFrom('donations')
    .select(['status', 'checkoutId'])
    .where('id', '=', ask.body.odemeId)
    .where('donor', '=', ask.user.id);
  const known = await own.executeTakeFirst();
  if (known?.status !== 'pending') return known?.status;
  const provider = (await openProvider(ask.settings)) ?? unreachable(errorWithCode('no PAYMENT_KEY'));
  await settle(ask.db, await question(provider.checkout.sessions, known.checkoutId).catch(unreachable), ask.now);
  return (await own.executeTakeFirst())?.status;
}

const payment = z.object({ odemeId: id });

const status = call('POST /odemeDurumu.php', {
  session: 'user',
  body: payment,
  async answer(ask) {
    const found = await statusAfter(ask, (checkouts, id) => checkouts.retrieve(id));
    return found ? statusReply(ask, found) : refuse(ask, 'app.server.notFound');
  },
});

const cancel = call('POST /odemeIptal.php', {
  session: 'user',
  body: payment,
  async answer(ask) {
    // A checkout that was paid or has ended cannot be expired.
    const found = await statusAfter(ask, (checkouts, id) => checkouts.expire(id).catch(() => checkouts.retrieve(id)));
    if (!found) return refuse(ask, 'app.server.notFound');
    return { ...statusReply(ask, found), success: found === 'cancelled', basarili: found === 'cancelled' };
  },
});

const webhook = call('POST /payment/webhook', {
  session: 'none',
  rawBodyBytes: 1024 * 1024, // the signature covers the exact bytes
  async answer({ settings, request, db, now }) {
    const provider = await openProvider(settings);
    if (!provider || !settings.paymentWebhookSecret) throw notFound();
    const signature = request.headers['stripe-signature'] ?? '';
    const event = await provider.webhooks
      .constructEventAsync(request.body as Buffer, signature, settings.paymentWebhookSecret)
      .catch(() => Promise.reject(malformed()));
    if (event.type.startsWith('checkout.session.')) await settle(db, event.data.object as Stripe.Checkout.Session, now);
    return { success: true };
  },
});

export const donationCalls = [start, status, cancel, webhook];
