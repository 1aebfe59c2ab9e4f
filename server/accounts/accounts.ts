import { type Db, nextId } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';

type NewAccount = Pick<AccountRow, 'email' | 'name'> & Partial<Omit<AccountRow, 'id' | 'usernameKey'>>;

/** Stores an account whose data has been checked. Its user name is the address until the user chooses another. */
export async function createAccount(db: Db, account: NewAccount): Promise<string> {
  const now = new Date().toISOString();
  const email = account.email.trim().toLowerCase();
  const username = account.username ?? email;
  const id = await nextId(db, 'account');
  await db
    .insertInto('accounts')
    .values({
      role: 'user',
      status: 'active',
      createdAt: now,
      usedAt: now,
      ...account,
      id,
      email,
      username,
      usernameKey: username.toLowerCase(),
    })
    .execute();
  return id;
}
