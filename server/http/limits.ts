import { createHash } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import ip from 'ipaddr.js';
import type { Db } from '../db/database.ts';
import { Refusal } from './refusals.ts';

/** A rate limit. Its window of `minutes` begins with the first try. */
export interface Limit {
  name: string;
  /** For one account. */
  ofAccount: number;
  /** From one network address. Many people can share one: an office, or the customers of a phone company. */
  fromAddress: number;
  /** For one account from one network address. Where this is the tight limit, a stranger cannot lock a member out. */
  ofPair?: number;
  minutes: number;
}

interface Asked {
  db: Db;
  request: FastifyRequest;
}

/**
 * Counts a try and returns whether it is within the limit. It is counted before its outcome is known, or parallel tries
 * would all pass. `account` is an id, or what somebody typed to name an account that need not exist.
 */
export async function mayTry({ db, request }: Asked, limit: Limit, account: string): Promise<boolean> {
  // The address comes first: once blocked, it cannot use up the tries of accounts.
  if ((await countTry(db, limit, networkOf(request.ip))) > limit.fromAddress) return false;
  if (limit.ofPair && (await countTry(db, limit, pairOf(request, account))) > limit.ofPair) return false;
  return (await countTry(db, limit, `account ${account}`)) <= limit.ofAccount;
}

/** Counts a try, and throws when there have been too many. */
export async function limitTries(asked: Asked, limit: Limit, account: string): Promise<void> {
  if (!(await mayTry(asked, limit, account))) throw tooManyTries();
}

const tooManyTries = () => new Refusal(429, 'app.server.tooManyTries');

/** Uncounts a try that was no wrong one. */
export async function forgiveTry({ db, request }: Asked, limit: Limit, account: string): Promise<void> {
  await db
    .updateTable('tries')
    .set((old) => ({ count: old('count', '-', 1) }))
    .where('who', 'in', [...keysOfAccount(request, limit, account), keyOf(limit, networkOf(request.ip))])
    .execute();
}

/** After the right password: resets the count of the account. That of the network address loses this one try only. */
export async function forgetTries(asked: Asked, limit: Limit, account: string): Promise<void> {
  await forgiveTry(asked, limit, account);
  await asked.db
    .deleteFrom('tries')
    .where('who', 'in', keysOfAccount(asked.request, limit, account))
    .execute();
}

/** Hashed, so that the database does not tell who tried. */
const keyOf = ({ name }: Limit, who: string) => createHash('sha256').update(`${name}: ${who}`).digest('hex');

const pairOf = ({ ip }: FastifyRequest, account: string) => `pair ${networkOf(ip)} ${account}`;
const keysOfAccount = (request: FastifyRequest, limit: Limit, account: string) =>
  [`account ${account}`, pairOf(request, account)].map((who) => keyOf(limit, who));

async function countTry(db: Db, limit: Limit, who: string) {
  const now = Date.now();
  await db.deleteFrom('tries').where('endsAt', '<=', new Date(now).toISOString()).execute();
  const { count } = await db
    .insertInto('tries')
    .values({ who: keyOf(limit, who), count: 1, endsAt: new Date(now + limit.minutes * 60_000).toISOString() })
    .onConflict((known) => known.column('who').doUpdateSet((old) => ({ count: old('tries.count', '+', 1) })))
    .returning('count')
    .executeTakeFirstOrThrow();
  return count;
}

/** A home with IPv6 can have a whole /56 network, so all its addresses count as one. */
export function networkOf(address: string): string {
  if (!ip.isValid(address)) return address;
  const known = ip.process(address); // an IPv4 address also when a server for both versions sees it
  if (!(known instanceof ip.IPv6)) return known.toString();
  const groups = known.parts.map((group) => group.toString(16).padStart(4, '0'));
  return groups.join(':').slice(0, '2001:0db8:0001:00'.length);
}
