/*
 * Shows the ranked countries metric by metric and one country in detail. `MetricCard` sorts the
 * list again by its own field and pages through it, while `CountryInspector` looks up one country
 * and prints its value and rank for each entry of `WORLD_METRICS`. Both share `metricText` for
 * values, and both keep only what the user chose in state, deriving the rest from the current list
 * on each render.
 */
import type { TFunction } from 'i18next';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { CountryFlag } from '../../ui/layout/CountryFlag.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import {
  advanceMetricPage,
  getCountryRank,
  PAGE_SIZE,
  rankBy,
  WORLD_METRICS,
  type WorldCountryStats,
  type WorldMetric,
} from './worldRules.ts';

/** With its name in the interface language. */
export type NamedCountry = WorldCountryStats & { name: string };

/**
 * Only null or undefined counts as unknown here, so a 0 is printed as a value, although the
 * rankings below give it no place.
 */
function metricText(country: WorldCountryStats, { field, unitKey }: WorldMetric, t: TFunction): string {
  if (country[field] == null) return UNKNOWN;
  const value = formatNumber(country[field]);
  return unitKey ? t(unitKey, { value }) : value;
}

/** The countries by one metric, three at a time. */
export function MetricCard({ metric, ranked }: { metric: WorldMetric; ranked: NamedCountry[] }) {
  const { t } = useTranslation();
  // Holds the offset last asked for, which may no longer fit; read `offset` instead. With 6 wanted
  // and 5 countries left, `offset` is 0, and if the list grows back to 9 the page at 6 shows
  // again.
  const [wanted, setOffset] = useState(0);
  const offset = wanted < ranked.length ? wanted : 0; // a reload may bring fewer countries
  const title = t(`world.metrics.${metric.key}`);
  // The visible text is the same on each card, so the label adds the metric's title to tell the
  // buttons apart. With 9 countries the clicks lead from 0 to 3, 6 and back to 0.
  const more = (
    <LinkButton
      aria-label={`${t('world.moreRanking')}: ${title}`}
      onClick={() => setOffset(advanceMetricPage(offset, ranked.length))}
    >
      {t('world.moreRanking')}
    </LinkButton>
  );
  // The button is left out when one page holds the whole list. A place counts from the start of
  // the ranking: the second row at offset 3 is 5th. A missing or zero figure sorts as 0 and gets
  // no place, while equal figures get consecutive places.
  return (
    <SectionCard title={title} aside={ranked.length > PAGE_SIZE && more}>
      <RankedList label={title}>
        {rankBy(ranked, metric.field)
          .slice(offset, offset + PAGE_SIZE)
          .map((country, index) => (
            <RankedRow
              key={country.country_code}
              place={country[metric.field] ? offset + index + 1 : undefined}
              picture={<CountryFlag code={country.country_code} size={24} />}
              name={country.name}
              line={t('world.membersValue', { count: country.users ?? 0 })}
              value={metricText(country, metric, t)}
            />
          ))}
      </RankedList>
    </SectionCard>
  );
}

/** A choice of country, with its figures and its rank in each metric. */
export function CountryInspector({ ranked, homeCode }: { ranked: NamedCountry[]; homeCode: string }) {
  const { t } = useTranslation();
  // Undefined until a chip is chosen, so up to then the card follows `homeCode`, even if a reload
  // changes it.
  const [picked, setPicked] = useState<string>();
  // Separate from the choice, so picking another country leaves the tables open.
  const [isOpen, setIsOpen] = useState(false);
  // If the code is not in the list, the top country stands in. The pick itself stays in state and
  // applies again once its country is back.
  const country = ranked.find(({ country_code }) => country_code === (picked ?? homeCode)) ?? ranked[0];
  // Reached only with an empty list. The hooks have to stay above this return, so that their
  // number is the same in each render.
  if (!country) return null;
  // `country` is an element of `ranked` itself, which `getCountryRank` relies on: it searches by
  // identity and would return 0 for a copy. As in the metric cards, a figure of 0 or none shows no
  // rank, but the description still prints the 0.
  return (
    <>
      <SectionCard title={t('world.inspectTitle')} hint={t('world.inspectSubtitle')}>
        <ChoiceChips
          sideways
          label={t('world.inspectTitle')}
          chips={ranked.map(({ country_code, name }) => ({
            value: country_code,
            label: name,
            picture: <CountryFlag code={country_code} />,
          }))}
          selected={country.country_code}
          onSelect={setPicked}
        />
        <RaisedButton wide aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          {t(isOpen ? 'world.hideCountryCard' : 'world.showCountryData')}
        </RaisedButton>
      </SectionCard>
      {isOpen && (
        <>
          <SectionCard
            title={country.name}
            hint={t('world.memberCountLabel', { count: country.users ?? 0 })}
            aside={<CountryFlag code={country.country_code} size={28} />}
          >
            <Figures perRow={2}>
              {WORLD_METRICS.map((metric) => (
                <Figure
                  key={metric.key}
                  label={t(`world.metrics.${metric.key}`)}
                  value={metricText(country, metric, t)}
                />
              ))}
            </Figures>
          </SectionCard>
          <SectionCard title={t('world.countryRanksTitle', { country: country.name })}>
            <ValueRows>
              {WORLD_METRICS.map((metric) => (
                <ValueRow
                  key={metric.key}
                  label={t(`world.metrics.${metric.key}`)}
                  value={
                    country[metric.field]
                      ? t('world.rankValue', { rank: getCountryRank(ranked, country, metric.field) })
                      : UNKNOWN
                  }
                  description={metricText(country, metric, t)}
                />
              ))}
            </ValueRows>
          </SectionCard>
        </>
      )}
    </>
  );
}
