import type { ExpressionBuilder } from 'kysely';
import { z } from 'zod';
import { type Db, nextId } from '../db/database.ts';
import type { AccountRow, CompanyRow, Schema } from '../db/schema.ts';
import { Refusal } from '../http/refusals.ts';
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

/** Anybody can name anybody as a company's manager, so a company without employees and invitations gives way. */
const isUnused = ({ not, or, exists, selectFrom }: ExpressionBuilder<Schema, 'companies'>) =>
  not(
    or([
      exists(selectFrom('invitations').select('kod').whereRef('invitations.companyId', '=', 'companies.id')),
      exists(
        selectFrom('accounts')
          .select('email')
          .whereRef('accounts.companyId', '=', 'companies.id')
          .where('companyRole', '=', 'employee'),
      ),
    ]),
  );

/**
 * Stores the company of an address and returns its id. The newest registration counts, so that a typing error can be
 * mended. Once the company has a manager, only the manager changes it, and once it is in use, nobody does: the same
 * registration still passes, since its reply can be lost.
 */
export async function keepCompany(
  db: Db,
  row: Company,
  now: string,
  { managed, isManager }: { managed?: string | null; isManager: boolean } = { isManager: false },
): Promise<string> {
  const ofAddress = db.selectFrom('companies').selectAll().where('yetkili_email', '=', row.yetkili_email);
  const inUse = await ofAddress.where((company) => company.not(isUnused(company))).executeTakeFirst();
  const known = await ofAddress.orderBy('created_at', 'desc').execute();
  const ofManager = known.find((one) => one.id === managed);
  const closed = inUse ?? (isManager ? undefined : ofManager);
  if (closed) {
    if (Object.entries(row).every(([field, value]) => closed[field as keyof Company] === value)) return closed.id;
    throw new Refusal(409, inUse ? 'app.server.companyInUse' : 'app.server.companyManaged');
  }

  const id = (ofManager ?? known[0])?.id ?? (await nextId(db, 'company'));
  // An address could once have several.
  await db.deleteFrom('companies').where('yetkili_email', '=', row.yetkili_email).where('id', '!=', id).execute();
  const told = { ...row, nameKey: row.sirket_adi.toLocaleLowerCase('tr') };
  await db
    .insertInto('companies')
    .values({ ...told, id, created_at: now })
    .onConflict((same) => same.column('id').doUpdateSet(told))
    .execute();
  return id;
}

/** Returns whether the account managed a company that was not in use, which is now deleted. */
export async function dropUnusedCompany(
  db: Db,
  { id, companyId, companyRole }: Pick<AccountRow, 'id' | 'companyId' | 'companyRole'>,
): Promise<boolean> {
  if (companyRole !== 'manager') return false;
  const { numDeletedRows } = await db
    .deleteFrom('companies')
    .where('id', '=', companyId)
    .where(isUnused)
    .executeTakeFirstOrThrow();
  if (numDeletedRows === 0n) return false;
  await db.updateTable('accounts').set({ companyId: null, companyRole: null }).where('id', '=', id).execute();
  return true;
}

/** Ends an employment: from now on the manager sees nothing of the account, not even that it was invited. */
export async function leaveEmployer(db: Db, { id, email }: Pick<AccountRow, 'id' | 'email'>): Promise<void> {
  const employed = db.selectFrom('accounts').where('id', '=', id).where('companyRole', '=', 'employee');
  await db
    .deleteFrom('invitations')
    .where('email', '=', email)
    .where('companyId', 'in', employed.select('companyId'))
    .execute();
  await db
    .updateTable('accounts')
    .set({ companyId: null, companyRole: null, department: null })
    .where('id', '=', id)
    .where('companyRole', '=', 'employee')
    .execute();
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
    .orderBy('created_at', 'desc')
    .executeTakeFirst();
  if (waiting) await appointManager(db, accountId, waiting.id);
}

/** The company itself, as its people see it. */
export const findCompany = (db: Db, id: string): Promise<Omit<CompanyRow, 'id' | 'nameKey'> | undefined> =>
  db
    .selectFrom('companies')
    .select(['sirket_adi', 'vergi_no', 'yetkili_ad_soyad', 'yetkili_email', 'yetkili_telefon', 'adres'])
    .select(['calisan_sayisi', 'created_at'])
    .where('id', '=', id)
    .executeTakeFirst();
