import { companyFigures } from '../figures/dayFigures.ts';
import { plausible } from '../figures/plausible.ts';
import type { Ask } from '../http/calls.ts';
import { addDays, dayOf } from '../http/days.ts';

/** An unknown one has a key, for "Genel" can be what the manager has typed. */
export const departmentFields = (typed: string | null) =>
  typed === null ? { departman: 'Genel', departmanKey: 'app.stored.department' } : { departman: typed };

/** How the employees of a company are doing, as its manager sees them. */
export async function listEmployees({ db, now, zone }: Pick<Ask, 'db' | 'now' | 'zone'>, companyId: string) {
  const day = dayOf(now, zone);
  const employees = await db
    .selectFrom('accounts')
    .leftJoin('points', 'points.owner', 'accounts.id')
    .select(['accounts.id', 'name', 'email', 'country', 'department'])
    .select(({ fn, case: when, ref }) => {
      const since = (from: string) => fn.sum<number>(when().when('day', '>=', from).then(ref('points')).else(0).end());
      return [
        since(day).as('gunlukScore'),
        since(addDays(day, -29)).as('aylikScore'),
        since(addDays(day, -364)).as('yillikScore'),
        since('').as('toplamScore'),
      ];
    })
    .where('companyId', '=', companyId)
    .where('companyRole', '=', 'employee')
    .where((row) => row.or([row('status', '=', 'active'), row('suspendedUntil', '<=', now)])) // not shut out
    .groupBy(['accounts.id', 'name', 'email', 'country', 'department'])
    .orderBy('name')
    .execute();
  const figuresOf = async (metric: 'steps' | 'water' | 'sleep') => {
    const figures = await companyFigures(db, metric, companyId, day);
    return (id: string) => plausible(metric, figures.get(id)) ?? 0;
  };
  const [steps, water, sleep] = await Promise.all([figuresOf('steps'), figuresOf('water'), figuresOf('sleep')]);
  return employees.map(({ id, name, email, country, department, ...points }) => ({
    ...{ id, sirketId: companyId, ad: name, email, ulke: country ?? '-' },
    ...departmentFields(department),
    ...points,
    adim: steps(id),
    su: water(id),
    uykuSaat: sleep(id),
  }));
}
