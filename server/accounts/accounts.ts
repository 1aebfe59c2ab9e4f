import { type Db, nextId } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';

type NewAccount = Pick<AccountRow, 'email' | 'name'> & Partial<Omit<AccountRow, 'id' | 'usernameKey'>>;

/** Stores an account whose data has been checked. It has a neutral user name until the user chooses one. */
export async function createAccount(db: Db, account: NewAccount): Promise<string> {
  const now = new Date().toISOString();
  const id = await nextId(db, 'account');
  const username = account.username ?? `uye${id}`;
  await db
    .insertInto('accounts')
    .values({
      role: 'user',
      status: 'active',
      createdAt: now,
      usedAt: now,
      ...account,
      id,
      email: account.email.trim().toLowerCase(),
      username,
      usernameKey: username.toLowerCase(),
    })
    .execute();
  return id;
}
