import { randomInt } from 'node:crypto';
import { type Db, withLock } from '../db/database.ts';
import type { Ask, Owner } from '../http/calls.ts';
import { forgiveTry, limitTries, mayTry } from '../http/limits.ts';

const randomCode = () => String(randomInt(1_000_000)).padStart(6, '0');

/** A code holds for a week after its owner last saw it, so that few of the million open anybody's figures. */
export const friendCodeEnd = () => new Date(Date.now() + 7 * 24 * 60 * 60 * 1000).toISOString();

/** The code by which others add the user, for its owner to see. It is random, so that nobody can work it out. */
export const friendCodeOf = async (db: Db, user: string, pick = randomCode): Promise<string> =>
  (await prolongCode(db, user)) ?? withLock(db, 'friend codes', (tx) => giveCode(tx, user, pick));

/** Also brings back a code that has run out: it may be printed. */
async function prolongCode(db: Db, user: string) {
  const account = await db
    .updateTable('accounts')
    .set({ friendCodeEndsAt: friendCodeEnd() })
    .where('id', '=', user)
    .where('friendCode', 'is not', null)
    .returning('friendCode')
    .executeTakeFirst();
  return account?.friendCode;
}

/** Somebody may still scan a code that has run out, so another member gets it only when others are hard to find. */
const TRIES_FOR_UNUSED = 50;

async function giveCode(db: Db, user: string, pick: () => string): Promise<string> {
  const known = await prolongCode(db, user); // two screens can ask for the first one at once
  if (known) return known;
  for (let tries = 1; ; tries += 1) {
    const friendCode = pick();
    const holder = db.selectFrom('accounts').select('id').where('friendCode', '=', friendCode);
    if (tries > TRIES_FOR_UNUSED) {
      await db
        .updateTable('accounts')
        .set({ friendCode: null })
        .where('friendCode', '=', friendCode)
        .where('friendCodeEndsAt', '<=', new Date().toISOString())
        .execute();
    }
    if (await holder.executeTakeFirst()) continue;
    const friendCodeEndsAt = friendCodeEnd();
    await db.updateTable('accounts').set({ friendCode, friendCodeEndsAt }).where('id', '=', user).execute();
    return friendCode;
  }
}

/** Makes the user's code void. The next call of `friendCodeOf` gives a new one. */
export const dropFriendCode = (db: Db, user: Owner) =>
  db.updateTable('accounts').set({ friendCode: null }).where('id', '=', user).execute();

async function ownerOf(db: Db, friendCode: string) {
  const owner = await db
    .selectFrom('accounts')
    .select('id')
    .where('friendCode', '=', friendCode)
    .where('status', '=', 'active')
    .where('friendCodeEndsAt', '>', new Date().toISOString())
    .executeTakeFirst();
  return owner?.id;
}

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
