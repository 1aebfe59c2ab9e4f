import { createHash } from 'node:crypto';
import { type ExpressionBuilder, sql } from 'kysely';
import { withTimeout } from '../../src/shared/async.ts';
import { type Db, withLock } from '../db/database.ts';
import type { PushTokenRow, Schema } from '../db/schema.ts';
import type { Services } from '../services.ts';
import { deliver, inParallel, type Push, payloadOf } from './sendPush.ts';

// Each phone keeps which broadcast it got last. So a broadcast that is sent again, because its answer was lost or the
// server stopped meanwhile, goes on where it was, and no phone gets it twice.

const BATCH_SIZE = 100;
/** The app and any proxy wait longer than this. What is left is sent behind the answer. */
const ANSWER_WITHIN_MS = 8000;

/** Follows the broadcast's mark on a phone of which nobody knows whether the push has arrived. */
const UNCLEAR = '?';

/** Marks the phones that have not had the broadcast, a batch at a time, until none is left. */
async function* takePhones(db: Db, broadcast: string) {
  const isNewTo = (phone: ExpressionBuilder<Schema, 'pushTokens'>) =>
    phone.or([phone('lastBroadcast', 'is', null), phone('lastBroadcast', 'not in', [broadcast, broadcast + UNCLEAR])]);
  for (let last = ''; ; ) {
    const batch = await withLock(db, 'broadcast', async (tx) => {
      const next = await tx
        .selectFrom('pushTokens')
        .select('endpoint')
        .where('goneAt', 'is', null)
        .where(isNewTo)
        .where('endpoint', '>', last)
        .orderBy('endpoint')
        .limit(BATCH_SIZE)
        .execute();
      const endpoints = next.map(({ endpoint }) => endpoint);
      last = endpoints.at(-1) ?? '';
      return last
        ? tx
            .updateTable('pushTokens')
            .set({ lastBroadcast: broadcast })
            .where('endpoint', 'in', endpoints)
            .returningAll()
            .execute()
        : [];
    });
    if (!last) return;
    yield* batch;
  }
}

/** Whether the phone cannot get the message: the push service was not even reached, or has refused. */
const isUnsent = ({ syscall = '', code = '' }: NodeJS.ErrnoException) =>
  ['connect', 'getaddrinfo'].includes(syscall) || code.startsWith('HTTP ');

async function sendToAll(services: Services, broadcast: string, push: Push): Promise<void> {
  const { db, log } = services;
  const payload = payloadOf(push);
  let failedCount = 0;
  let err: unknown;
  const mark = ({ endpoint }: PushTokenRow, lastBroadcast: string | null) => {
    failedCount += 1;
    return db.updateTable('pushTokens').set({ lastBroadcast }).where('endpoint', '=', endpoint).execute();
  };
  await inParallel(takePhones(db, broadcast), async (phone) => {
    try {
      await deliver(services, phone, payload);
    } catch (error) {
      err = error;
      await mark(phone, isUnsent(error as Error) ? null : broadcast + UNCLEAR);
    }
  });
  if (failedCount > 0) log.warn({ err }, `${failedCount} pushes of a broadcast did not arrive`);
}

/**
 * Sends a message to every phone that has not had it on this day. Returns how far it is: all are reached, or have
 * failed, unless it `isUnderWay`.
 */
export async function sendBroadcast(services: Services, day: string, push: Push) {
  const { db } = services;
  const broadcast = createHash('sha256')
    .update(JSON.stringify([day, push]))
    .digest('hex');
  const run = sendToAll(services, broadcast, push).then(() => false);
  services.inBackground(() => run);
  const isUnderWay = await withTimeout(run, ANSWER_WITHIN_MS, true);
  const counts = await db
    .selectFrom('pushTokens')
    .select(({ fn }) => [
      fn.countAll<number>().as('targetTokenCount'),
      fn.count<number>('owner').distinct().as('targetUserCount'),
      sql<number>`coalesce(sum(case when "lastBroadcast" = ${broadcast} and "goneAt" is null then 1 else 0 end), 0)`.as(
        'sentCount',
      ),
    ])
    .where((phone) => phone.or([phone('goneAt', 'is', null), phone('lastBroadcast', '=', broadcast)]))
    .executeTakeFirstOrThrow();
  const failedCount = isUnderWay ? 0 : counts.targetTokenCount - counts.sentCount;
  return { ...counts, failedCount, ...(isUnderWay && { isUnderWay }) };
}
