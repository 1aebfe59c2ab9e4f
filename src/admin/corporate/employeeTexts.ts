import { UNKNOWN } from '../../core/i18n/format.ts';
import { translateStored } from '../../core/i18n/storedTexts.ts';
import { countryName } from '../CountriesCard.tsx';
import type { CorporateEmployee } from './corporateRules.ts';

export const departmentOf = ({ departman }: CorporateEmployee) => translateStored(departman) || UNKNOWN;

export const placeOf = (employee: CorporateEmployee) => `${departmentOf(employee)} • ${countryName(employee.ulke)}`;

export const rankText = (rank: number | undefined) => (rank ? `#${rank}` : UNKNOWN);
