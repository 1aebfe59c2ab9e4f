/*
 * Shows a company's details as labelled rows, with a loading state while the data is on its way
 * and nothing at all if there is no company. Values that are missing get a placeholder.
 */
import { useTranslation } from 'react-i18next';
import { formatDate, formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import type { ServerData } from '../useServerData.ts';
import css from './corporate.module.css';
import type { CorporateCompany } from './corporateRules.ts';

interface CompanyCardProps {
  of: ServerData<CorporateCompany | null>;
  employeeCount?: number;
}

export function CompanyCard({ of: { data: company, isLoading }, employeeCount }: CompanyCardProps) {
  // The hook stands before the early returns, because React needs the same hooks in each render.
  const { t } = useTranslation();
  if (isLoading) return <LoadingState label={t('common.loading')} />;
  if (!company) return null;
  // Each key is also the end of a translation key under `corporateDashboard.labels`, so renaming
  // one loses its label. The order here is the order of the rows. A company count of 0 or none
  // gives way to `employeeCount`.
  const values = {
    taxNumber: company.vergi_no,
    authorized: company.yetkili_ad_soyad || company.yetkili_email,
    phone: company.yetkili_telefon,
    employee: formatNumber(company.calisan_sayisi || employeeCount),
    address: company.adres,
    created: formatDate(company.created_at),
  };
  return (
    <SectionCard
      title={t('corporateDashboard.sections.companyInfo')}
      aside={<Badge>{t('corporateDashboard.badges.corporate')}</Badge>}
    >
      <p className={css.name} translate="no">
        {company.sirket_adi}
      </p>
      <ValueRows>
        {Object.entries(values).map(([key, value]) => (
          <ValueRow
            key={key}
            label={t(`corporateDashboard.labels.${key}`)}
            value={<bdi translate="no">{value || UNKNOWN}</bdi>}
          />
        ))}
      </ValueRows>
    </SectionCard>
  );
}
