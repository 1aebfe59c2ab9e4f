import { formatNumber } from '../../core/i18n/format.ts';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { navigationRef } from '../../core/navigation/routes.ts';
import { openDonationKey } from '../../core/records/nutrition/keys.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { readOptionalJSON, updateJSON, writeJSON } from '../../core/store/json.ts';
import { logErrors } from '../../shared/async.ts';
import { charityLabel, type Donation } from './donationRules.ts';
import { odemeBaslat, odemeDurumu, odemeIptal } from './paymentClient.ts';
import { PAYMENT_CALLBACK } from './paymentLink.ts';

/** A payment that was started and has no outcome yet. */
export interface OpenPayment {
  odemeId: string;
  successMessage?: string;
}

export interface PaymentPage extends Partial<OpenPayment> {
  paymentPageUrl?: string;
  odemeBaslik?: string;
  odemeAltMetin?: string;
}

export interface PaymentResult {
  basarili: boolean;
  odemeId?: string;
  mesaj?: string;
  /** Set while the server has confirmed neither payment nor cancellation. */
  unconfirmed?: OpenPayment;
}

const storageKey = async () => openDonationKey((await getCurrentUser()).id);

/** Returns the payment page to open, or the failure to show. */
export async function startDonation(donation: Donation): Promise<{ page: PaymentPage } | { failure: PaymentResult }> {
  const { amount, food, charityName } = donation;
  const { basarili, mesaj, odemeId, paymentPageUrl } = await odemeBaslat(amount, charityName);
  if (!basarili || !odemeId) {
    return { failure: { basarili: false, mesaj: mesaj || i18n.t('app.nutrition.payment.notStarted') } };
  }
  const payment = {
    odemeId,
    successMessage: i18n.t('app.nutrition.payment.paid', { amount: formatNumber(amount), food }),
  };
  await logErrors('[Donation] not stored:', writeJSON(await storageKey(), payment));
  return {
    page: {
      ...payment,
      paymentPageUrl,
      odemeBaslik: i18n.t('app.nutrition.payment.title'),
      odemeAltMetin: i18n.t('app.nutrition.payment.opened', {
        charity: charityLabel(charityName, (key) => i18n.t(key)),
      }),
    },
  };
}

/** The outcome by the server's word. With `cancels`, a payment that is still open is closed. */
export async function checkPayment(payment: OpenPayment, cancels = false): Promise<PaymentResult> {
  const { odemeId, successMessage } = payment;
  const { status } = await (cancels ? odemeIptal : odemeDurumu)(odemeId);
  if (status !== 'paid' && status !== 'cancelled') {
    return { basarili: false, odemeId, unconfirmed: { odemeId, successMessage } };
  }
  const forget = (open: OpenPayment | null) => (open?.odemeId === odemeId ? null : open);
  await logErrors('[Donation] not closed:', updateJSON(await storageKey(), null, forget));
  const basarili = status === 'paid';
  return { basarili, odemeId, mesaj: basarili ? successMessage : i18n.t('app.nutrition.payment.cancelled') };
}

/**
 * The outcome after a callback link, or null when the link is not this payment's. Anybody can write such a link, so it
 * only prompts the question to the server, and its `message` is never shown.
 */
export async function followCallback(link: string, payment: OpenPayment): Promise<PaymentResult | null> {
  if (!link.startsWith(PAYMENT_CALLBACK)) return null;
  const query = new URLSearchParams(link.split('?')[1]);
  const named = query.get('odemeId');
  if (named && named !== payment.odemeId) return null;
  const isCancelled = named !== null && !/^(1|true)$/i.test(query.get('success') ?? '');
  return checkPayment(payment, isCancelled);
}

/** For a link that started the app. One whose outcome was shown before finds no open payment. */
export async function showReturnedPayment(link: string): Promise<void> {
  await textsReady();
  const payment = await readOptionalJSON<OpenPayment>(await storageKey());
  const result = payment && (await followCallback(link, payment));
  if (result) navigationRef.navigate('OdemeSonuc', result);
}
