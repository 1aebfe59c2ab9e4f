import { phone } from '../../phone/index.ts';

export const PAYMENT_CALLBACK = 'velmora://payment/callback';

/** The phone may close the app while its user is on the payment page. The link then starts a new one. */
export async function resumePayment(): Promise<void> {
  const link = await phone.links.takeLaunchLink(PAYMENT_CALLBACK);
  if (link) await (await import('./donationService.ts')).showReturnedPayment(link);
}
