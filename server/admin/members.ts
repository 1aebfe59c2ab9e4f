import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';
import { surveys } from '../records/calorieGoal.ts';

const INACTIVE_AFTER_MS = 30 * 24 * 60 * 60 * 1000;

/** A suspension stays in the row until the next sign-in, also when it has run out. */
export function statusOf(account: Pick<AccountRow, 'status' | 'suspendedUntil' | 'usedAt'>, now: string) {
  if (account.status === 'banned') return 'banned';
  if (account.status === 'suspended' && (account.suspendedUntil ?? now) > now) return 'suspended';
  return Date.parse(now) - Date.parse(account.usedAt) > INACTIVE_AFTER_MS ? 'inactive' : 'active';
}

const selectMembers = (db: Db) =>
  db
    .selectFrom('accounts')
    .leftJoin('companies', 'companies.id', 'accounts.companyId')
    .leftJoin('records', (join) =>
      join.onRef('records.owner', '=', 'accounts.id').on('family', '=', surveys.name).on('key', '=', 'latest'),
    )
    .select(['accounts.id', 'name', 'email', 'country', 'status', 'suspendedUntil', 'usedAt', 'createdAt'])
    .select(['companyRole', 'sirket_adi', 'yetkili_telefon', 'records.data as survey'])
    .select(({ selectFrom }) =>
      selectFrom('points')
        .select(({ fn }) => fn.sum<number>('points').as('sum'))
        .whereRef('points.owner', '=', 'accounts.id')
        .as('score'),
    )
    .select(({ selectFrom }) =>
      selectFrom('accounts as employees')
        .select(({ fn }) => fn.countAll<number>().as('count'))
        .where('accounts.companyRole', '=', 'manager') // or each employee's row would count all the others
        .whereRef('employees.companyId', '=', 'accounts.companyId')
        .where('employees.companyRole', '=', 'employee')
        .as('employees'),
    )
    // A row that only keeps a deleted member's address blocked is no member.
    .where((row) =>
      row.or([row('name', '!=', '-'), row('passwordHash', 'is not', null), row('emailProvenAt', 'is not', null)]),
    );

type MemberRow = Awaited<ReturnType<ReturnType<typeof selectMembers>['execute']>>[number];

function toMember(row: MemberRow, now: string) {
  const { id, name, email, createdAt } = row;
  const status = statusOf(row, now);
  const isManager = row.companyRole === 'manager';
  return {
    ...{ id, name, email, country: row.country || '-', status, corporate: row.companyRole !== null, createdAt },
    phone: (isManager && row.yetkili_telefon) || undefined,
    managedCompany: isManager ? { name: row.sirket_adi, employees: row.employees } : undefined,
    score: row.score ?? 0,
    age: row.survey ? (JSON.parse(row.survey).age as number) : undefined,
    suspendedUntil: status === 'suspended' ? row.suspendedUntil : null,
  };
}

/** Newest first. */
export const listMembers = async (db: Db, now: string) =>
  (await selectMembers(db).orderBy('createdAt', 'desc').execute()).map((row) => toMember(row, now));

export async function findMember(db: Db, id: string, now: string) {
  const row = await selectMembers(db)
    .select(['username', 'department', 'companyId'])
    .where('accounts.id', '=', id)
    .executeTakeFirst();
  if (!row) return undefined;
  return {
    ...toMember(row, now),
    username: row.username,
    department: row.department ?? undefined,
    companyId: row.companyId ?? undefined,
    companyName: row.sirket_adi ?? undefined,
  };
}
