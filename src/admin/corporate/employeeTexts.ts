import { UNKNOWN } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { countryName } from '../CountriesCard.tsx';
import type { CorporateEmployee } from './corporateRules.ts';
import { getDemoDepartmentKey } from './demoCompany.ts';

/** As the manager typed it. The server names an unknown one "Genel", and the demo's companies have built-in ones. */
export function departmentOf({ departman, sirketId }: Pick<CorporateEmployee, 'departman'> & { sirketId?: string }) {
  const key = departman === 'Genel' ? 'app.stored.department' : getDemoDepartmentKey(sirketId, departman);
  return key ? i18n.t(key) : departman || UNKNOWN;
}

export const placeOf = (employee: CorporateEmployee) => `${departmentOf(employee)} • ${countryName(employee.ulke)}`;

export const rankText = (rank: number | undefined) => (rank ? `#${rank}` : UNKNOWN);
