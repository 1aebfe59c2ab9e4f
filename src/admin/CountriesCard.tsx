/*
 * Shows a titled card with a row for each country: flag, name and count, in the order in which the
 * counts arrive. An empty list gives a hint in place of the rows.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../core/i18n/format.ts';
import { i18n } from '../core/i18n/i18n.ts';
import { getLocalizedCountryName, knownCountry } from '../shared/countries.ts';
import { CountryFlag } from '../ui/layout/CountryFlag.tsx';
import { SectionCard } from '../ui/layout/SectionCard.tsx';
import { VirtualList } from '../ui/layout/VirtualList.tsx';
import css from './lists.module.css';
import type { CountryCount } from './rows.ts';

/**
 * An unrecognised country is shown as it was stored, and an empty one as the translated word for
 * unknown. The language is read at the moment of the call, so a caller has to render again when it
 * changes.
 */
export const countryName = (country: string) =>
  knownCountry(country) ? getLocalizedCountryName(country, i18n.language) : country || i18n.t('app.admin.unknown');

export function CountriesCard({ title, counts }: { title: string; counts: CountryCount[] }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={title} hint={counts.length === 0 && t('app.admin.nobodyYet')}>
      {counts.length > 0 && (
        <VirtualList label={title} items={counts}>
          {({ ulke, sayi }) => {
            // Without a known code the flag's span stays empty, and the row keeps its three parts.
            const code = knownCountry(ulke)?.code;
            return (
              <div className={css.country}>
                <span className={css.flag}>{code && <CountryFlag code={code} />}</span>
                <span className={css.name} translate="no">
                  {countryName(ulke)}
                </span>
                <span className={css.figure}>{formatNumber(sayi)}</span>
              </div>
            );
          }}
        </VirtualList>
      )}
    </SectionCard>
  );
}
