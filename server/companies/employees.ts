import { figureOf } from '../figures/dayFigures.ts';
import { plausible } from '../figures/plausible.ts';
import type { Ask } from '../http/calls.ts';
import { addDays, dayOf } from '../http/days.ts';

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
    .groupBy(['accounts.id', 'name', 'email', 'country', 'department'])
    .orderBy('name')
    .execute();
  return Promise.all(
    employees.map(async ({ id, name, email, country, department, ...points }) => {
      const figure = async (metric: 'steps' | 'water' | 'sleep') =>
        plausible(metric, await figureOf(db, metric, { owner: id, day, zone })) ?? 0;
      return {
        ...{ id, sirketId: companyId, ad: name, email, ulke: country ?? '-', departman: department ?? 'Genel' },
        ...points,
        adim: await figure('steps'),
        su: await figure('water'),
        uykuSaat: await figure('sleep'),
      };
    }),
  );
}
