import { joinWaitingCompany } from '../companies/companies.ts';
import { type Db, nextId, withLock } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';
import type { Settings } from '../settings.ts';

type NewAccount = Pick<AccountRow, 'email' | 'name'> & Partial<Omit<AccountRow, 'id' | 'usernameKey'>>;

/** The neutral user name of an account that has not chosen one. Nobody can choose one like it. */
const neutralName = (id: string) => `uye${id}`;
/** By its key. One that could be taken for an address or a neutral name cannot be chosen. */
export const isChoosable = (usernameKey: string) => !usernameKey.includes('@') && !/^uye\d+$/.test(usernameKey);

/**
 * The form in which user names are compared. Turkish has two letters i, and no keyboard and no program agrees with all
 * others on their capitals: "IŞIK", "Işık" and "ışık" are one name.
 */
export const userNameKey = (username: string) =>
  username
    .normalize('NFKC')
    .toLowerCase()
    .replace(/i\u0307|ı/g, 'i')
    .replace(/\s+/g, ' ')
    .trim();

/** Stores an account whose data has been checked. */
export async function createAccount(db: Db, account: NewAccount): Promise<string> {
  const now = new Date().toISOString();
  const id = await nextId(db, 'account');
  const username = account.username ?? neutralName(id);
  const email = account.email.trim().toLowerCase();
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
      usernameKey: userNameKey(username),
    })
    .execute();
  // Other open registrations of this address are void now.
  await db.deleteFrom('codes').where('email', '=', email).where('purpose', '=', 'register').execute();
  return id;
}

/** By address or user name, as typed. */
export async function findAccount(db: Db, login: string): Promise<AccountRow | undefined> {
  const key = login.trim().toLowerCase();
  return db
    .selectFrom('accounts')
    .selectAll()
    .where((account) => account.or([account('email', '=', key), account('usernameKey', '=', userNameKey(login))]))
    .executeTakeFirst();
}

/** Gives an account the rights that come with a proven address. */
export async function proveAddress(db: Db, settings: Settings, id: string, email: string): Promise<void> {
  const emailProvenAt = new Date().toISOString();
  await db
    .updateTable('accounts')
    .set({ emailProvenAt })
    .where('id', '=', id)
    .where('emailProvenAt', 'is', null)
    .execute();
  await joinWaitingCompany(db, id, email);
  await appointAdministrator(db, settings);
}

/** The operator names the first administrator by address. The account that has proven it gets the role, from the next start at the latest. */
export async function appointAdministrator(db: Db, { adminEmail }: Settings): Promise<void> {
  if (!adminEmail) return;
  await db
    .updateTable('accounts')
    .set({ role: 'admin' })
    .where('email', '=', adminEmail)
    .where('emailProvenAt', 'is not', null)
    .execute();
}

/**
 * Changes the name, and the user name too unless it is somebody else's or could be taken for an address. Returns the
 * user name that signs in from now on.
 */
export const renameAccount = (db: Db, id: string, name: string): Promise<string> =>
  withLock(db, 'user names', async (tx) => {
    const usernameKey = userNameKey(name);
    const taken = await tx
      .selectFrom('accounts')
      .select('id')
      .where('usernameKey', '=', usernameKey)
      .where('id', '!=', id)
      .executeTakeFirst();
    const isFree = !taken && isChoosable(usernameKey);
    const { username } = await tx
      .updateTable('accounts')
      .set({ name, ...(isFree && { username: name, usernameKey }) })
      .where('id', '=', id)
      .returning('username')
      .executeTakeFirstOrThrow();
    return username;
  });

/** Avatar and country, as far as the account has them. */
export const looksOf = ({ avatar, avatarEmoji, country }: Pick<AccountRow, 'avatar' | 'avatarEmoji' | 'country'>) =>
  Object.fromEntries(Object.entries({ avatar, avatarEmoji, country }).filter(([, value]) => value));

const USER_TYPES = { manager: 'corporate_manager', employee: 'corporate_member' } as const;

/** The fields by which the app decides whether to open its administrator and employer screens. */
export const identityOf = ({
  role,
  companyId,
  companyRole,
}: Pick<AccountRow, 'role' | 'companyId' | 'companyRole'>) => ({
  role,
  userType: companyRole ? USER_TYPES[companyRole] : 'individual',
  sirketId: companyId,
  kurumsalUye: companyRole !== null,
});
