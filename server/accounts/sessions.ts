import { createHash, randomBytes } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import type { Db } from '../db/database.ts';

const DAY = 24 * 60 * 60 * 1000;
/** The app neither renews its session nor signs in again by itself. */
const LIFETIME = 180 * DAY;

/** By which the store knows a session. */
export const hashOf = (token: string) => createHash('sha256').update(token).digest('hex');
const ago = (duration: number) => new Date(Date.now() - duration).toISOString();

/** Signs an account in. Only the phone has the token; the store keeps its hash. */
export async function openSession(db: Db, accountId: string): Promise<string> {
  const token = randomBytes(32).toString('base64url');
  const now = new Date().toISOString();
  await db.deleteFrom('sessions').where('accountId', '=', accountId).where('usedAt', '<', ago(LIFETIME)).execute();
  await db
    .insertInto('sessions')
    .values({ tokenHash: hashOf(token), accountId, createdAt: now, usedAt: now })
    .execute();
  return token;
}

/** The session token that a request carries. */
export const tokenOf = ({ headers }: FastifyRequest) => /^Bearer +(\S+)$/i.exec(headers.authorization ?? '')?.[1];

export type User = NonNullable<Awaited<ReturnType<typeof findSession>>>;

/** Whose session it is; nothing for an unknown or expired token, or a member who was shut out. */
export async function findSession(db: Db, token: string) {
  const tokenHash = hashOf(token);
  const found = await db
    .selectFrom('sessions')
    .innerJoin('accounts', 'accounts.id', 'sessions.accountId')
    .select(['accounts.id', 'email', 'username', 'name', 'country', 'avatarEmoji'])
    .select(['role', 'companyId', 'companyRole', 'sessions.usedAt as sessionUsedAt'])
    .where('tokenHash', '=', tokenHash)
    .where('accounts.status', '=', 'active')
    .where('sessions.usedAt', '>', ago(LIFETIME))
    .executeTakeFirst();
  if (!found) return undefined;
  const { sessionUsedAt, ...user } = found;
  if (sessionUsedAt < ago(DAY)) {
    const usedAt = new Date().toISOString();
    await db.updateTable('sessions').set({ usedAt }).where('tokenHash', '=', tokenHash).execute();
    await db.updateTable('accounts').set({ usedAt }).where('id', '=', user.id).execute();
  }
  return user;
}

export const endSession = (db: Db, token: string) =>
  db.deleteFrom('sessions').where('tokenHash', '=', hashOf(token)).execute();

/** Ends every session of an account, or every other than the one named. */
export const endSessionsOf = (db: Db, accountId: string, exceptToken = '') =>
  db.deleteFrom('sessions').where('accountId', '=', accountId).where('tokenHash', '!=', hashOf(exceptToken)).execute();
