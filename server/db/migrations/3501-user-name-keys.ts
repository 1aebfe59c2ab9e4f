import { isChoosable, userNameKey } from '../../accounts/accounts.ts';
import type { Db } from '../database.ts';

/** User names are compared without regard to the dots of an i. Of two that become one, the later account loses it. */
export async function up(db: Db) {
  const accounts = await db
    .selectFrom('accounts')
    .select(['id', 'username', 'usernameKey'])
    .orderBy('createdAt')
    .orderBy('id')
    .execute();
  const taken = new Set(accounts.map(({ usernameKey }) => usernameKey));
  for (const { id, username, usernameKey: before } of accounts) {
    const key = userNameKey(username);
    if (key === before) continue;
    const isLost = taken.has(key) || !isChoosable(key);
    const changed = isLost ? { username: `uye${id}`, usernameKey: `uye${id}` } : { usernameKey: key };
    taken.add(changed.usernameKey);
    await db.updateTable('accounts').set(changed).where('id', '=', id).execute();
  }
}
