import { randomInt } from 'node:crypto';
import { type Db, withLock } from '../db/database.ts';
import type { Ask } from '../http/calls.ts';
import { forgiveTry, limitTries, mayTry } from '../http/limits.ts';

const DIGITS = 6;

/** The code by which others add the user. It is random, so that nobody can work it out, and stands until it is dropped. */
export async function friendCodeOf(db: Db, user: string): Promise<string> {
  return (await ownCode(db, user)) ?? withLock(db, 'friend codes', (tx) => giveCode(tx, user));
}

async function giveCode(db: Db, user: string): Promise<string> {
  const known = await ownCode(db, user); // two screens can ask for the first one at once
  if (known) return known;
  let friendCode = '';
  while (!friendCode || (await ownerOf(db, friendCode))) {
    friendCode = String(randomInt(10 ** DIGITS)).padStart(DIGITS, '0');
  }
  await db.updateTable('accounts').set({ friendCode }).where('id', '=', user).execute();
  return friendCode;
}

const ownCode = async (db: Db, user: string) =>
  (await db.selectFrom('accounts').select('friendCode').where('id', '=', user).executeTakeFirstOrThrow()).friendCode;

/** Makes the user's code void. The next call of `friendCodeOf` gives a new one. */
export const dropFriendCode = (db: Db, user: string) =>
  db.updateTable('accounts').set({ friendCode: null }).where('id', '=', user).execute();

const ownerOf = async (db: Db, friendCode: string) =>
  (await db.selectFrom('accounts').select('id').where('friendCode', '=', friendCode).executeTakeFirst())?.id;

/** A hit opens a stranger's figures, and there are only a million codes. */
const WRONG_CODES = { name: 'friend code', ofAccount: 10, fromAddress: 50, minutes: 6 * 60 };

/** Whose code it is. Only so many different wrong ones may be tried. */
export async function findByCode(ask: Pick<Ask, 'db' | 'request'>, user: string, code: string) {
  await limitTries(ask, WRONG_CODES, user);
  const found = await ownerOf(ask.db, code);
  // A code that stays in view of the camera is sent again and again, but counts as one guess.
  const again = { name: `friend code ${code}`, ofAccount: 1, fromAddress: Number.POSITIVE_INFINITY, minutes: 6 * 60 };
  if (found || !(await mayTry(ask, again, user))) await forgiveTry(ask, WRONG_CODES, user);
  return found;
}
