import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { hashOf, tokenOf } from '../accounts/sessions.ts';
import { call } from '../http/calls.ts';
import { Refusal } from '../http/refusals.ts';
import { line, maybe, text } from '../http/shapes.ts';
import { isPublicEndpoint } from './endpoints.ts';

const bytes = (length: number) =>
  z.string().refine((value) => Buffer.from(value, 'base64url').length === length && /^[\w-]+=*$/.test(value));

/** A browser's subscription. Its address is a key of the database, which PostgreSQL limits in bytes. */
const subscription = z.object({
  endpoint: z.string().regex(/^[!-~]{1,2000}$/),
  keys: z.object({ p256dh: bytes(65), auth: bytes(16) }),
});

export function readSubscription(pushToken: string) {
  try {
    return subscription.safeParse(JSON.parse(pushToken)).data;
  } catch {
    return undefined;
  }
}

/** More phones than anybody has; beyond them, those unseen for longest are dropped. */
const MOST_PHONES = 20;

const register = call('POST /api/push/register', {
  session: 'user',
  body: z.object({ pushToken: text, platform: maybe(line), appBuild: maybe(line), deviceName: maybe(line) }),
  answer: async ({ db, user, now, settings, request, language, body }) => {
    const { platform = '', appBuild = '', deviceName = '' } = body;
    const found = readSubscription(body.pushToken);
    if (!found || !isPublicEndpoint(found.endpoint, settings.pushStandIn)) {
      throw new Refusal(400, 'app.server.badPushAddress');
    }
    const row = {
      // With the session ends what the phone hears of its user.
      ...{ owner: user.id, session: hashOf(tokenOf(request) ?? ''), keys: JSON.stringify(found.keys) },
      ...{ platform, appBuild, deviceName, language, lastSeenAt: now, goneAt: null },
    };
    await db
      .insertInto('pushTokens')
      .values({ ...row, endpoint: found.endpoint, id: randomUUID() })
      .onConflict((known) => known.column('endpoint').doUpdateSet(row))
      .execute();
    const own = db.selectFrom('pushTokens').select('id').where('owner', '=', user.id);
    await db
      .deleteFrom('pushTokens')
      .where('owner', '=', user.id)
      .where('id', 'not in', own.orderBy('lastSeenAt', 'desc').limit(MOST_PHONES))
      .execute();
    return { success: true };
  },
});

export const pushCalls = [register];
