import { RestClient } from '../../core/clients/restClient.ts';
import type { CorporateAccessState } from '../../core/session/session.ts';
import { type RawRow, rowsOf } from '../rows.ts';
import { askServer } from '../serverCalls.ts';
import { type CorporateCompany, normalizeCalisan, normalizeInvite } from './corporateRules.ts';
import { DEMO_COMPANY_ID, DEMO_COMPANY_NAMES, demoCompany, getScopedDemoCalisanlar } from './demoCompany.ts';

export interface ShownCompany {
  id: string;
  isDemo: boolean;
}

/**
 * An account sees its own company whatever the route asks for, and the demo user an invented one: sample people never
 * stand under a real company's id. Null when there is none to show.
 */
export function resolveCompany(access: CorporateAccessState, asked = ''): ShownCompany | null {
  if (access.isDemoUser) return { id: DEMO_COMPANY_NAMES.has(asked) ? asked : DEMO_COMPANY_ID, isDemo: true };
  return access.corporateId ? { id: access.corporateId, isDemo: false } : null;
}

const pathOf = (id: string, list = '') => `/kurumsal/${encodeURIComponent(id)}${list}`;

export async function loadCompany({ id, isDemo }: ShownCompany): Promise<CorporateCompany | null> {
  if (isDemo) return demoCompany(id);
  const company = (await RestClient.get(pathOf(id))).data as CorporateCompany | null;
  return company?.sirket_adi ? company : null;
}

export async function loadEmployees({ id, isDemo }: ShownCompany) {
  if (isDemo) return getScopedDemoCalisanlar(id);
  const { data } = await RestClient.get(pathOf(id, '/calisanlar'));
  return rowsOf(data)
    .map(normalizeCalisan)
    .filter(({ sirketId }) => sirketId === id);
}

export async function loadInvites({ id, isDemo }: ShownCompany) {
  if (isDemo) return [];
  const { data } = await RestClient.get(pathOf(id, '/davetler'));
  return rowsOf((data as RawRow | null)?.davetler).map(normalizeInvite);
}

/** The server answers when its mail server has taken the mail. */
const INVITE_TIMEOUT_MS = 45_000;

export const sendInvite = (companyId: string, invited: Record<'adSoyad' | 'email' | 'departman', string>) =>
  askServer(pathOf(companyId, '/davetler'), { body: invited, timeoutMs: INVITE_TIMEOUT_MS });
