/*
 * Draws the world table from a single load. The rows arrive ranked by score, get a name in the
 * interface language, and that one list then feeds the podium, the lowest countries, the metric
 * cards, the inspector and the closing list. Places are found by object identity, so each of these
 * parts has to work with the same row objects and not with copies.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { getLocalizedCountryName } from '../../shared/countries.ts';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { CountryFlag } from '../../ui/layout/CountryFlag.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { GroupHeading } from '../../ui/layout/GroupHeading.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { Podium } from '../../ui/layout/Podium.tsx';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { CountryInspector, MetricCard, type NamedCountry } from './MetricCards.tsx';
import { lowestCountries, PAGE_SIZE, WORLD_METRICS } from './worldRules.ts';
import { loadStats } from './worldService.ts';

/** Countries by their members' averages over the last 30 days. */
export default function DunyaSaglik() {
  const { t, i18n } = useTranslation();
  // `read` resolves to null, so there is nothing to show from the phone first: the loading view
  // stays until `loadStats` has delivered. As that falls back to the sample when the request
  // fails, the screen needs no error view of its own.
  const status = useScreenData({ read: async () => null, refresh: loadStats });
  const table = status.remote;
  if (!table) return <LoadingState page showLabel label={t('world.loading')} />;

  // The spread makes new objects, so everything below must use `ranked` and not `table.ranked`; a
  // row of the latter would not be found by `indexOf`.
  const ranked = table.ranked.map((row) => ({
    ...row,
    name: getLocalizedCountryName(row.country_code, i18n.language),
  }));
  const score = (country: NamedCountry) => t('world.scoreValue', { value: formatNumber(country.avg_vie) });
  // A missing average gives false, which `rows` filters out of its line. An average of 0 is still
  // printed.
  const steps = ({ avg_steps }: NamedCountry) =>
    avg_steps != null && t('awardsScreen.values.steps', { value: formatNumber(avg_steps) });
  // Carries its own label because it shares a line with the steps.
  const sleep = ({ avg_sleep_min }: NamedCountry) =>
    avg_sleep_min != null &&
    `${t('world.metrics.sleep')}: ${t('app.social.units.minutes', { value: formatNumber(avg_sleep_min) })}`;
  // The place comes from the full ranking, not from the list passed in. With the nine sample
  // countries the lowest three therefore read 9, 8 and 7 from top to bottom.
  const rows = (countries: NamedCountry[]) => (
    <RankedList>
      {countries.map((country) => (
        <RankedRow
          key={country.country_code}
          place={ranked.indexOf(country) + 1}
          picture={<CountryFlag code={country.country_code} size={24} />}
          name={country.name}
          line={[steps(country), sleep(country)].filter(Boolean).join(' • ')}
          value={formatNumber(country.avg_vie)}
          valueHint={t('world.metrics.score')}
        />
      ))}
    </RankedList>
  );

  // The podium takes the first three and the last card starts at the fourth, so no country is in
  // both; with three or fewer that card shows its empty text. The lowest countries are cut from
  // the whole list and can repeat the podium: with four countries they are the 4th, 3rd and 2nd.
  return (
    <ScreenBody eyebrow={t('world.eyebrow')} title={t('world.title')} subtitle={t('world.subtitle')}>
      {table.sampleReason && <StatusLine tone="warning">{t(table.sampleReason)}</StatusLine>}
      <SectionCard title={t('world.top3Title')} aside={<RefreshButton of={status} />}>
        <Podium
          entries={ranked.slice(0, PAGE_SIZE).map((country) => ({
            key: country.country_code,
            name: country.name,
            picture: <CountryFlag code={country.country_code} size={28} />,
            value: score(country),
            line: steps(country),
          }))}
        />
      </SectionCard>
      <SectionCard title={t('world.low3Title')}>{rows(lowestCountries(ranked))}</SectionCard>
      <GroupHeading>{t('world.categoryRanking')}</GroupHeading>
      {WORLD_METRICS.map((metric) => (
        <MetricCard key={metric.key} metric={metric} ranked={ranked} />
      ))}
      <CountryInspector ranked={ranked} homeCode={table.homeCode} />
      <SectionCard
        title={t('world.allCountries')}
        aside={<Badge>{t('world.countryCount', { count: ranked.length })}</Badge>}
      >
        {ranked.length > PAGE_SIZE ? rows(ranked.slice(PAGE_SIZE)) : <EmptyState text={t('world.noData')} />}
      </SectionCard>
    </ScreenBody>
  );
}
