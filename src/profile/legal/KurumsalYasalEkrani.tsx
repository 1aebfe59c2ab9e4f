/*
 * Renders two cards from fixed configuration: the company's details as rows of label and value,
 * then the legal documents as links. It loads nothing and keeps no state. Labels are translated,
 * while the values and the document titles appear as configured.
 */
import { mdiOpenInNew } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { COMPANY_INFO, LEGAL_DOCUMENTS, openExternalUrl } from '../../core/config/legalDocuments.ts';
import { UNKNOWN } from '../../core/i18n/format.ts';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import css from './KurumsalYasalEkrani.module.css';

/** Who provides the app, and the legal texts that apply to it. */
export default function KurumsalYasalEkrani() {
  const { t } = useTranslation();
  const { tradeName, address, taxOffice, taxNumber, mersisNumber, kep, email, phone } = COMPANY_INFO;
  // Empty parts drop out, so a tax number alone is shown without a stray slash. With neither part
  // this is an empty string, and the row falls back to `UNKNOWN`.
  const tax = [taxOffice, taxNumber].filter(Boolean).join(' / ');
  // The order here is the order of the rows, and each name also ends a translation key, so a new
  // field needs its text under `app.legal.company`.
  const company = { tradeName, address, tax, mersisNumber, kep, email, phone };
  return (
    <ScreenBody title={t('app.legal.title')} subtitle={t('app.legal.subtitle')}>
      <SectionCard>
        <ValueRows>
          {Object.entries(company).map(([name, value]) => (
            <ValueRow
              key={name}
              label={t(`app.legal.company.${name}`)}
              value={<bdi translate="no">{value || UNKNOWN}</bdi>}
            />
          ))}
        </ValueRows>
      </SectionCard>
      <SectionCard title={t('app.legal.documents')} hint={t('app.legal.linksNote')}>
        <div>
          {LEGAL_DOCUMENTS.map(({ key, title, url }) => (
            <a
              key={key}
              className={css.link}
              href={url}
              onClick={(event) => {
                // Without this the browser would follow the `href` as well as running
                // `openExternalUrl`.
                event.preventDefault();
                void openExternalUrl(url);
              }}
            >
              {title}
              <Icon path={mdiOpenInNew} size={20} />
            </a>
          ))}
        </div>
      </SectionCard>
    </ScreenBody>
  );
}
