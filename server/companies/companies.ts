import { z } from 'zod';
import { type Db, nextId } from '../db/database.ts';
import type { AccountRow, CompanyRow } from '../db/schema.ts';
import { address, line, number } from '../http/shapes.ts';

export const company = z.object({
  sirket_adi: line,
  vergi_no: line.default(''),
  yetkili_ad_soyad: line,
  yetkili_email: address,
  yetkili_telefon: line,
  adres: line,
  calisan_sayisi: number.min(1).max(10_000_000).transform(Math.round),
});

type Company = z.output<typeof company>;

/** Stores a company, once: the phone may send a registration again when it has not seen the reply. */
export async function keepCompany(db: Db, row: Company, now: string): Promise<string> {
  const nameKey = row.sirket_adi.toLocaleLowerCase('tr');
  const known = await db
    .selectFrom('companies')
    .select('id')
    .where('yetkili_email', '=', row.yetkili_email)
    .where('nameKey', '=', nameKey)
    .executeTakeFirst();
  if (known) return known.id;
  const id = await nextId(db, 'company');
  await db
    .insertInto('companies')
    .values({ ...row, id, nameKey, created_at: now })
    .execute();
  return id;
}

/**
 * Anybody can name anybody as a company's manager, so a company without employees and invitations gives way to another
 * one. Returns whether the account managed such a company, which is now deleted.
 */
export async function dropUnusedCompany(
  db: Db,
  { id, companyId, companyRole }: Pick<AccountRow, 'id' | 'companyId' | 'companyRole'>,
): Promise<boolean> {
  if (companyRole !== 'manager') return false;
  const invitations = db.selectFrom('invitations').select('id').where('companyId', '=', companyId);
  const employees = db.selectFrom('accounts').select('id').where('companyId', '=', companyId).where('id', '!=', id);
  const { numDeletedRows } = await db
    .deleteFrom('companies')
    .where('id', '=', companyId)
    .where(({ not, exists, or }) => not(or([exists(invitations), exists(employees)])))
    .executeTakeFirstOrThrow();
  if (numDeletedRows === 0n) return false;
  await db.updateTable('accounts').set({ companyId: null, companyRole: null }).where('id', '=', id).execute();
  return true;
}

/** Makes an account the manager of a company, unless it belongs to one. */
export async function appointManager(db: Db, accountId: string, companyId: string): Promise<void> {
  await db
    .updateTable('accounts')
    .set({ companyId, companyRole: 'manager' })
    .where('id', '=', accountId)
    .where('companyId', 'is', null)
    .execute();
}

/** Makes an account with a proven address the manager of the company that waits for it, if it belongs to none yet. */
export async function joinWaitingCompany(db: Db, accountId: string, email: string): Promise<void> {
  const waiting = await db
    .selectFrom('companies')
    .select('id')
    .where('yetkili_email', '=', email)
    .where(({ not, exists, selectFrom }) =>
      not(
        exists(
          selectFrom('accounts')
            .select('accounts.id')
            .whereRef('accounts.companyId', '=', 'companies.id')
            .where('companyRole', '=', 'manager'),
        ),
      ),
    )
    .orderBy('created_at')
    .executeTakeFirst();
  if (waiting) await appointManager(db, accountId, waiting.id);
}

/** The company itself, as its people see it. */
export const findCompany = (db: Db, id: string): Promise<Omit<CompanyRow, 'id' | 'nameKey'>> =>
  db
    .selectFrom('companies')
    .select(['sirket_adi', 'vergi_no', 'yetkili_ad_soyad', 'yetkili_email', 'yetkili_telefon', 'adres'])
    .select(['calisan_sayisi', 'created_at'])
    .where('id', '=', id)
    .executeTakeFirstOrThrow();
