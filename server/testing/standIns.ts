import { createHmac } from 'node:crypto';
import { startOutsideService } from './outsideService.ts';

// Local stand-ins for outside services. Each speaks its service's real protocol.

export const aMealAnswer = (changed: object = {}) => ({
  isFood: true,
  food: 'Lentil soup with bread',
  calories: 380,
  estimatedPortionGrams: 350,
  confidence: 0.8,
  ingredients: ['red lentils', 'bread', 'butter'],
  notes: 'One bowl and one slice.',
  ...changed,
});

/** A chat-completions model. It answers `says` (a text as it is), or never when that is null. */
export async function startModel() {
  const model = {
    says: aMealAnswer() as object | string | null,
    choice: {} as object,
    asked: [] as { authorization?: string; body: string }[],
  };
  const { url, stop } = await startOutsideService(({ url, headers }, body, response) => {
    if (url !== '/v1/chat/completions') return void response.writeHead(404).end();
    model.asked.push({ authorization: headers.authorization, body: String(body) });
    if (model.says === null) return undefined;
    const content = typeof model.says === 'string' ? model.says : JSON.stringify(model.says);
    return {
      choices: [{ finish_reason: 'stop', message: { role: 'assistant', content, refusal: null }, ...model.choice }],
    };
  });
  return Object.assign(model, { stop, settings: { aiUrl: `${url}/v1`, aiKey: 'model-key', aiModel: 'vision-1' } });
}

/** Both public product databases. They know these products of Open Food Facts, by barcode. */
export async function startProductDatabases(products: Record<string, object>) {
  const { url, stop } = await startOutsideService((request, _body, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://stand-in');
    if (pathname === '/prod/trial/lookup') return { items: [] };
    const product = products[/\d+(?=\.json)/.exec(pathname)?.[0] ?? ''];
    if (!product) return void response.writeHead(404).end();
    const fields = searchParams.get('fields')?.split(',') ?? Object.keys(product);
    return { product: Object.fromEntries(Object.entries(product).filter(([name]) => fields.includes(name))) };
  });
  return { stop, settings: { openFoodFactsUrl: url, upcItemDbUrl: url } };
}

interface Checkout {
  id: string;
  url: string;
  status: 'open' | 'complete' | 'expired';
  payment_status: 'unpaid' | 'paid';
  amount_total: number;
  currency: string | null;
  /** The form that created it. */
  sent: Record<string, string>;
}

/** The payment provider: its checkout API, a hosted page with "Pay" and "Cancel", and signed webhooks. */
export async function startPaymentProvider() {
  const keys = { paymentKey: 'stand-in-key', paymentWebhookSecret: 'stand-in-secret' };
  const checkouts: Checkout[] = [];
  const pay = (checkout: Checkout) => Object.assign(checkout, { status: 'complete', payment_status: 'paid' });

  const { url, stop } = await startOutsideService((request, body, response) => {
    const [, id, action] = /(cs_\d+)\/?(\w*)/.exec(request.url ?? '') ?? [];
    const checkout = checkouts.find((one) => one.id === id);
    const fail = (status: number) => void response.writeHead(status).end('{"error":{"type":"invalid_request_error"}}');

    if (checkout && request.url?.startsWith('/page/')) {
      if (action === 'pay') return void response.writeHead(303, { Location: pay(checkout).sent.success_url }).end();
      const page = `<a href="${checkout.url}/pay">Pay</a> <a href="${checkout.sent.cancel_url}">Cancel</a>`;
      return void response.writeHead(200, { 'Content-Type': 'text/html' }).end(page);
    }
    if (request.headers.authorization !== `Bearer ${keys.paymentKey}`) return fail(401);
    if (request.url === '/v1/checkout/sessions') {
      const form = new URLSearchParams(String(body));
      const created = `cs_${checkouts.length}`;
      checkouts.push({
        id: created,
        url: `${url}/page/${created}`,
        status: 'open',
        payment_status: 'unpaid',
        amount_total: Number(form.get('line_items[0][price_data][unit_amount]')),
        currency: form.get('line_items[0][price_data][currency]'),
        sent: Object.fromEntries(form),
      });
      return checkouts.at(-1);
    }
    if (!checkout) return fail(404);
    if (action !== 'expire') return checkout;
    return checkout.status === 'open' ? Object.assign(checkout, { status: 'expired' }) : fail(400);
  });

  /** Posts a webhook about the checkout to the server. Returns the status of the reply. */
  async function notify(serverUrl: string, checkout: Checkout, secret = keys.paymentWebhookSecret) {
    const body = JSON.stringify({ object: 'event', type: 'checkout.session.completed', data: { object: checkout } });
    const time = Math.floor(Date.now() / 1000);
    const signature = createHmac('sha256', secret).update(`${time}.${body}`).digest('hex');
    const headers = { 'Content-Type': 'application/json', 'Stripe-Signature': `t=${time},v1=${signature}` };
    return (await fetch(`${serverUrl}/payment/webhook`, { method: 'POST', headers, body })).status;
  }

  return {
    stop,
    checkouts,
    last: () => checkouts.at(-1) as Checkout,
    pay,
    notify,
    settings: { ...keys, paymentUrl: url },
  };
}
