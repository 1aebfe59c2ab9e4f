/*
 * Sends the payment requests and turns whatever happens into a `PaymentReply`, so callers read a
 * result instead of catching errors. Starting, asking and cancelling share `safeRequest`, which
 * checks the token, retries and evens out the reply's fields.
 */
import { request } from '../../core/clients/request.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { getUserToken } from '../../core/session/session.ts';

/**
 * Given to each attempt, so a call that times out twice takes about 16 seconds.
 */
const TIMEOUT_MS = 8000;

export interface PaymentReply {
  success: boolean;
  basarili: boolean;
  /** For the user. */
  mesaj?: string;
  /**
   * Missing when a request was refused or failed; `checkPayment` then reports the payment as
   * unconfirmed.
   */
  status?: 'pending' | 'paid' | 'cancelled';
  odemeId?: string;
  paymentPageUrl?: string;
}

const refused = (key: string): PaymentReply => ({ success: false, basarili: false, mesaj: i18n.t(key) });

/** Never rejects. A failed request is tried once more. */
async function safeRequest(path: string, body: object, retry = true): Promise<PaymentReply> {
  if (!(await getUserToken())) return refused('app.nutrition.payment.signIn');
  try {
    const options = { method: 'POST', body, timeoutMs: TIMEOUT_MS };
    const { ok, status, data } = await request<Partial<PaymentReply> & { message?: string }>(`/${path}`, options);
    // A reply with `success: false` is a valid answer and isn't retried; one without a boolean
    // `success` is.
    if (!ok || typeof data?.success !== 'boolean') throw new Error(`No payment reply, HTTP ${status}`);
    const { success, basarili, mesaj = data.message } = data;
    // The evened-out fields come after the spread so that they win: `{ success: true }` alone gets
    // `basarili: true`.
    return { ...data, success, basarili: typeof basarili === 'boolean' ? basarili : success, mesaj };
  } catch (error) {
    console.warn(`[${path}] isteği hatası:`, error);
    return retry ? safeRequest(path, body, false) : refused('app.nutrition.payment.unreachable');
  }
}

/** Opens a payment of so many lira. Nothing is charged before its page is completed. */
export const odemeBaslat = async (amount: number, charityName?: string): Promise<PaymentReply> =>
  amount > 0
    ? safeRequest('odemeBaslat.php', { amount, kisiler: [], adet: 0, charityName })
    : refused('app.nutrition.payment.badAmount');

export const odemeDurumu = (odemeId: string) => safeRequest('odemeDurumu.php', { odemeId });

export const odemeIptal = (odemeId: string) => safeRequest('odemeIptal.php', { odemeId });
