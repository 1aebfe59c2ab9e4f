import { z } from 'zod';
import { type Db, nextId } from '../db/database.ts';
import type { CompanyRow } from '../db/schema.ts';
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
  if (!waiting) return;
  await db
    .updateTable('accounts')
    .set({ companyId: waiting.id, companyRole: 'manager' })
    .where('id', '=', accountId)
    .where('companyId', 'is', null)
    .execute();
}

/** The company itself, as its people see it. */
export const findCompany = (db: Db, id: string): Promise<Omit<CompanyRow, 'id' | 'nameKey'>> =>
  db
    .selectFrom('companies')
    .select(['sirket_adi', 'vergi_no', 'yetkili_ad_soyad', 'yetkili_email', 'yetkili_telefon', 'adres'])
    .select(['calisan_sayisi', 'created_at'])
    .where('id', '=', id)
    .executeTakeFirstOrThrow();
