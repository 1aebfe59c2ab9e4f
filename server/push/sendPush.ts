import http from 'node:http';
import https from 'node:https';
import { generateRequestDetails, getVapidHeaders, type RequestDetails, type RequestOptions } from 'web-push';
import { BoundedCache } from '../boundedCache.ts';
import type { PushTokenRow } from '../db/schema.ts';
import { type Translate, translator } from '../i18n/texts.ts';
import { errorWithCode } from '../outside/askOutside.ts';
import type { Services } from '../services.ts';
import { lookupPublic } from './endpoints.ts';

export interface Push {
  title: string;
  /** Without it the phone would show nothing. */
  body: string;
  /** Spoken by the coach instead of the text. */
  voiceMessage?: string;
  /** By which the coach finds its own words, with what they mention. */
  voiceEventKey?: string;
  voiceParams?: Record<string, string>;
}

const AT_ONCE = 100;
const TIMEOUT_MS = 10_000;
const HOUR_MS = 60 * 60 * 1000;
const DAY_S = 24 * 60 * 60;

type DeliveryOptions = Pick<RequestOptions, 'TTL' | 'urgency'>;
type Tools = Pick<Services, 'db' | 'pushKeys' | 'settings' | 'log'>;

/**
 * Sends a message to every phone of the users and never fails. It can take as long as the slowest push service, so a
 * call does it behind its answer: `inBackground(() => sendPush(ask, [friend], (t) => ({ title, body })))`.
 * `t` is in the language that each phone last registered with; a plain `Push` is for words that a person typed.
 */
export async function sendPush(tools: Tools, to: string[], push: Push | ((t: Translate) => Push)) {
  const active = tools.db.selectFrom('pushTokens').selectAll().where('goneAt', 'is', null).where('owner', 'in', to);
  return sendPushTo(tools, to.length > 0 ? await active.execute() : [], push);
}

/** The same for phones that were read before: with its session, a phone's row is deleted. */
export async function sendPushTo(
  tools: Tools,
  tokens: PushTokenRow[],
  push: Push | ((t: Translate) => Push),
  options?: DeliveryOptions,
) {
  const payloadFor = ({ language }: PushTokenRow) =>
    payloadOf(typeof push === 'function' ? push(translator(language)) : push);
  let sentCount = 0;
  let err: unknown;
  await inParallel(tokens.values(), async (token) => {
    try {
      if ((await deliver(tools, token, payloadFor(token), options)) === 'sent') sentCount++;
    } catch (error) {
      err = error;
    }
  });
  const failedCount = tokens.length - sentCount;
  if (failedCount > 0) tools.log.warn({ err }, `${failedCount} of ${tokens.length} pushes did not arrive`);
  return {
    targetUserCount: new Set(tokens.map(({ owner }) => owner)).size,
    targetTokenCount: tokens.length,
    sentCount,
    failedCount,
  };
}

/** Does the work for each item, many at a time. */
export async function inParallel<T>(items: Iterator<T> | AsyncIterator<T>, work: (item: T) => Promise<unknown>) {
  const workNext = async () => {
    for (let next = await items.next(); !next.done; next = await items.next()) await work(next.value);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, workNext));
}

/** Push services take 4 kB at most. */
export const payloadOf = ({ title, body, voiceMessage, voiceEventKey, voiceParams }: Push) =>
  JSON.stringify({
    notification: { title: shorten(title, 200), body: shorten(body, 1800) },
    data: {
      voiceMessage: voiceMessage && shorten(voiceMessage, 900),
      voiceEventKey,
      voiceParams: voiceParams && JSON.stringify(voiceParams),
    },
  });

/** The text as far as it fits into the bytes, without half a letter at its end. */
const shorten = (text: string, bytes: number) =>
  new TextDecoder().decode(Buffer.from(text).subarray(0, bytes), { stream: true });

/** Signing takes longer than the rest of a push, so each push service gets a signature for an hour: it is valid for 12. */
const signatures = new BoundedCache<string, ReturnType<typeof getVapidHeaders>>(100);

function signFor(endpoint: string, { pushKeys, settings }: Tools) {
  const subject = settings.publicUrl?.startsWith('https:')
    ? settings.publicUrl
    : `mailto:${settings.supportEmail ?? 'push@velmora.example'}`;
  const { origin } = new URL(endpoint);
  const { publicKey, privateKey } = pushKeys;
  const key = [origin, subject, publicKey, Math.floor(Date.now() / HOUR_MS)].join(' ');
  const headers = signatures.get(key) ?? getVapidHeaders(origin, subject, publicKey, privateKey, 'aes128gcm');
  signatures.set(key, headers);
  return headers;
}

/** Rejects when the push service does not answer or refuses. */
export async function deliver(
  tools: Tools,
  { endpoint, keys }: PushTokenRow,
  payload: string,
  options: DeliveryOptions = { TTL: DAY_S },
) {
  const headers = signFor(endpoint, tools);
  const message = generateRequestDetails({ endpoint, keys: JSON.parse(keys) }, payload, { headers, ...options });
  const status = await post(message);
  if (status === 404 || status === 410) {
    await tools.db
      .updateTable('pushTokens')
      .set({ goneAt: new Date().toISOString() })
      .where('endpoint', '=', endpoint)
      .execute();
    return 'gone';
  }
  if (status < 200 || status >= 300) throw errorWithCode(`HTTP ${status}`);
  return 'sent';
}

const post = ({ endpoint, headers, body }: RequestDetails) =>
  new Promise<number>((resolve, reject) => {
    const { request } = endpoint.startsWith('https:') ? https : http; // only the stand-in of tests does without
    const signal = AbortSignal.timeout(TIMEOUT_MS);
    request(endpoint, { method: 'POST', headers, lookup: lookupPublic, signal }, (reply) => {
      reply.resume();
      resolve(reply.statusCode ?? 0);
    })
      .on('error', reject)
      .end(body);
  });
