import { argon2, randomBytes, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import type { Limit } from '../http/limits.ts';
import { Refusal } from '../http/refusals.ts';
import { takeTurns } from '../turns.ts';

/** Argon2id with 19 MB and two passes. */
const COST = { memory: 19 * 1024, passes: 2 };
const NOBODYS_HASH = `argon2id$${COST.memory}$${COST.passes}$${'A'.repeat(22)}$${'A'.repeat(43)}`;

/** Not every screen trims a password, and keyboards can spell the same letter differently. */
const normalized = (password: string) => password.trim().normalize('NFKC');

/** Counted by the account's address, or by what was typed when there is no such account. */
export const wrongPasswords: Limit = {
  name: 'wrong passwords',
  ofPair: 10,
  ofAccount: 200,
  fromAddress: 1000, // the customers of a phone company can share one
  minutes: 15,
};

/** Refuses a new password that is too short. */
export function checkNewPassword(password: string): void {
  if ([...normalized(password)].length < 6) throw new Refusal(400, 'app.server.shortPassword');
}

/** `argon2id$memory$passes$salt$hash`: the cost stands with each hash, so that it can rise later. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const hash = await derive(password, salt, COST);
  return ['argon2id', COST.memory, COST.passes, salt.toString('base64url'), hash.toString('base64url')].join('$');
}

/** Without a stored hash it returns false after the same time: the timing must not reveal who has an account. */
export async function isPassword(password: string, stored: string | null | undefined): Promise<boolean> {
  const [, memory, passes, salt = '', expected = ''] = (stored ?? NOBODYS_HASH).split('$');
  const cost = { memory: Number(memory), passes: Number(passes) };
  const hash = await derive(password, Buffer.from(salt, 'base64url'), cost);
  return timingSafeEqual(hash, Buffer.from(expected, 'base64url')) && Boolean(stored);
}

const argon2Aside = promisify(argon2);

/** Node's thread pool has four threads, and the database needs some of them for the disk. */
const inTurn = takeTurns(2);

const derive = (password: string, nonce: Buffer, cost: typeof COST): Promise<Buffer> =>
  inTurn(() =>
    argon2Aside('argon2id', { message: normalized(password), nonce, parallelism: 1, tagLength: 32, ...cost }),
  );
