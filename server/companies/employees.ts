import type { Ask } from '../calls.ts';
import { dayOf } from '../days.ts';
import { figureOf } from '../figures/dayFigures.ts';

/** How the employees of a company are doing today, as its manager sees them. */
export async function listEmployees({ db, now, zone }: Pick<Ask, 'db' | 'now' | 'zone'>, companyId: string) {
  const employees = await db
    .selectFrom('accounts')
    .select(['id', 'name', 'email', 'country', 'department'])
    .where('companyId', '=', companyId)
    .where('companyRole', '=', 'employee')
    .orderBy('name')
    .execute();
  return Promise.all(
    employees.map(async ({ id, name, email, country, department }) => {
      const today = { owner: id, day: dayOf(now, zone), zone };
      return {
        ...{ id, sirketId: companyId, ad: name, email, ulke: country ?? '-', departman: department ?? 'Genel' },
        adim: (await figureOf(db, 'steps', today)) ?? 0,
        su: (await figureOf(db, 'water', today)) ?? 0,
        uykuSaat: (await figureOf(db, 'sleep', today)) ?? 0,
      };
    }),
  );
}
