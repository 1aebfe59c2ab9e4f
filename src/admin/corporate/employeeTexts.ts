import { UNKNOWN } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { countryName } from '../CountriesCard.tsx';
import type { CorporateEmployee } from './corporateRules.ts';
import { getDemoDepartmentKey } from './demoCompany.ts';

type Department = Pick<CorporateEmployee, 'departman' | 'departmanKey'> & { sirketId?: string };

/** As the manager typed it. An unknown one and those of the demo's companies are built in. */
export function departmentOf({ departman, departmanKey, sirketId }: Department) {
  const key = departmanKey || getDemoDepartmentKey(sirketId, departman);
  return key ? i18n.t(key) : departman || UNKNOWN;
}

export const placeOf = (employee: CorporateEmployee) => `${departmentOf(employee)} • ${countryName(employee.ulke)}`;

export const rankText = (rank: number | undefined) => (rank ? `#${rank}` : UNKNOWN);
