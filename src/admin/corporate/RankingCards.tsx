/*
 * Draws ranked lists of employees and companies by total score. Both cards reduce their data to
 * the same small row shape and hand it to one shared list, which works out the places. The company
 * podium sorts the employees itself, whereas the global card relies on a comparison that arrives
 * already sorted and only cuts and labels it. Names of companies come from the demo's fixed table,
 * so the global card suits invented companies only.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPoints, UNKNOWN } from '../../core/i18n/format.ts';
import { rankOf } from '../../shared/ranking.ts';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { Columns } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { countryName } from '../CountriesCard.tsx';
import css from '../lists.module.css';
import { byTotal, type CorporateEmployee, type GlobalComparison } from './corporateRules.ts';
import { DEMO_COMPANY_NAMES } from './demoCompany.ts';
import { departmentOf, placeOf, rankText } from './employeeTexts.ts';

/**
 * Used for the employees of one company and for the companies alike.
 */
const PODIUM_PLACES = 3;

interface RankingProps {
  label: string;
  /**
   * Expected to be the top of a ranking, highest total first: places are worked out among these
   * rows alone, so a slice from further down would be numbered without the people above it.
   */
  rows: { key: string; name: string; line: string; toplamScore: number }[];
}

/**
 * The key is split off because React keeps it for itself and does not pass it on as a prop. That
 * makes row a new object, not the one in rows, so its place has to follow from toplamScore and not
 * from object identity.
 */
const Ranking = ({ label, rows }: RankingProps) => (
  <div translate="no">
    <RankedList label={label}>
      {rows.map(({ key, ...row }) => (
        <RankedRow
          key={key}
          place={rankOf('toplamScore', row, rows)}
          name={row.name}
          line={row.line}
          value={formatPoints(row.toplamScore)}
        />
      ))}
    </RankedList>
  </div>
);

/**
 * The caller supplies the line, since one card shows department and country there and the other
 * company and department.
 */
const rowOf = ({ id, ad, toplamScore }: CorporateEmployee, line: string) => ({ key: id, name: ad, line, toplamScore });

export function PodiumCard({ employees }: { employees: CorporateEmployee[] }) {
  const { t } = useTranslation();
  const title = t('corporateDashboard.sections.companyPodium');
  // Sorting comes before the cut; the other way round would show the first three loaded and not
  // the best three. byTotal returns a new array, so the caller's list keeps its order.
  const podium = byTotal(employees).slice(0, PODIUM_PLACES);
  return (
    <SectionCard title={title}>
      <Ranking label={title} rows={podium.map((employee) => rowOf(employee, placeOf(employee)))} />
    </SectionCard>
  );
}

/**
 * Takes an optional company because the first of an empty standings list is undefined. An id
 * without an entry in the table gives UNKNOWN.
 */
const companyName = (company?: { sirketId: string }) => DEMO_COMPANY_NAMES.get(company?.sirketId ?? '') ?? UNKNOWN;

/** The demo company among the other invented ones. */
export function GlobalCard({ world }: { world: GlobalComparison }) {
  const { t } = useTranslation();
  // best and bestRank belong to the company being viewed, while top and standings cover everybody.
  // For the main demo company best is Deniz Aksoy with 12,480, behind 13,950 and 13,100, so
  // bestRank is 3.
  const { standings, everybody, top, best, bestRank } = world;
  // Two different leaders: one by total score, the other by steps. In the demo data the main
  // company leads with 31,950 points against 25,670 for kuzey, but kuzey leads in steps with
  // 23,450 against 22,800.
  const [leader, walker] = [companyName(standings[0]), companyName(world.stepsLeader)];
  // standings is already sorted by total, so cutting it is enough. The demo data gives the main
  // company, then kuzey, then lale with 13,100.
  const companies = standings.slice(0, PODIUM_PLACES).map((company) => ({
    key: company.sirketId,
    name: companyName(company),
    line: t('corporateDashboard.global.companyMeta', {
      country: countryName(company.ulke),
      employees: company.calisanSayisi,
      steps: formatNumber(company.toplamAdim),
    }),
    toplamScore: company.toplamScore,
  }));
  // translate="no" keeps browser translation away from lines that contain names; the line with the
  // rank holds none and goes without it.
  return (
    <SectionCard title={t('corporateDashboard.sections.globalStats')}>
      <Columns
        first={
          <>
            <ValueRows>
              <ValueRow
                label={t('corporateDashboard.global.companiesInSystem')}
                value={formatNumber(standings.length)}
              />
              <ValueRow label={t('corporateDashboard.global.totalEmployees')} value={formatNumber(everybody.length)} />
              <ValueRow
                label={t('corporateDashboard.global.bestCompany')}
                value={<span translate="no">{leader}</span>}
              />
              <ValueRow
                label={t('corporateDashboard.global.mostActiveWalker')}
                value={<span translate="no">{walker}</span>}
              />
            </ValueRows>
            <div className={css.box}>
              <strong>{t('corporateDashboard.global.summaryTitle')}</strong>
              <p translate="no">{t('corporateDashboard.global.leaderLine', { company: leader })}</p>
              <p translate="no">{t('corporateDashboard.global.stepsLeaderLine', { company: walker })}</p>
              <p translate="no">{t('corporateDashboard.global.bestEmployeeLine', { employee: best?.ad ?? UNKNOWN })}</p>
              <p>{t('corporateDashboard.global.worldRankLine', { rank: rankText(bestRank) })}</p>
            </div>
            <h3 className={css.heading}>{t('corporateDashboard.global.companyPodium')}</h3>
            <Ranking label={t('corporateDashboard.global.companyPodium')} rows={companies} />
          </>
        }
        second={
          <>
            <h3 className={css.heading}>{t('corporateDashboard.global.topEmployees')}</h3>
            <Ranking
              label={t('corporateDashboard.global.topEmployees')}
              rows={top.map((employee) => rowOf(employee, `${companyName(employee)} • ${departmentOf(employee)}`))}
            />
          </>
        }
      />
    </SectionCard>
  );
}
