import type Stripe from 'stripe';
import type { Settings } from '../settings.ts';

/** The app waits 8 s for each payment call. */
const TIMEOUT_MS = 6000;

/** The payment provider's client, or null without a key. Its package is large, so it loads with the first donation. */
export async function openProvider({ paymentKey, paymentUrl }: Settings): Promise<Stripe | null> {
  if (!paymentKey) return null;
  const { default: Client } = await import('stripe');
  const url = paymentUrl ? new URL(paymentUrl) : undefined;
  return new Client(paymentKey, {
    timeout: TIMEOUT_MS,
    maxNetworkRetries: 0,
    telemetry: false,
    ...(url && {
      host: url.hostname,
      port: url.port || undefined,
      protocol: url.protocol === 'http:' ? 'http' : 'https',
    }),
  });
}
