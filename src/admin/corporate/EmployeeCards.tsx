/*
 * Turns a list of employees into a searchable list with a detail card for one of them. The search
 * field keeps its own typed text and passes it on only when the search is submitted; that query
 * then narrows the list, while the detail card takes its person from the whole loaded list. Both
 * cards hang on the same loaded data, so nothing but the search field and the title appears until
 * employees arrive. A world rank is shown only when the caller supplies a ranking to look the
 * person up in.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPoints, UNKNOWN } from '../../core/i18n/format.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { VirtualList } from '../../ui/layout/VirtualList.tsx';
import css from '../lists.module.css';
import { PersonRow } from '../PersonRow.tsx';
import { createSearch } from '../rows.ts';
import { SearchForm } from '../SearchForm.tsx';
import type { ServerData } from '../useServerData.ts';
import type { CorporateEmployee } from './corporateRules.ts';
import { placeOf, rankText } from './employeeTexts.ts';

interface EmployeeCardsProps {
  of: ServerData<CorporateEmployee[]>;
  /** Without it there is no world rank. */
  worldTop?: CorporateEmployee[];
}

export function EmployeeCards({ of: { data: employees, isLoading }, worldTop }: EmployeeCardsProps) {
  const { t } = useTranslation();
  // The submitted query, not the text being typed; it changes only through EmployeeSearch.
  const [query, applySearch] = useState('');
  // Holds an id and not the employee object, so a choice survives a reload that brings new objects
  // for the same people.
  const [selectedId, select] = useState<string>();
  // Built again only when the employee list changes, so a new query reuses the prepared search
  // over name and email.
  const search = useMemo(() => createSearch(employees ?? [], ({ ad, email }) => [ad, email]), [employees]);
  const found = useMemo(() => search(query), [search, query]);
  // Looked up among all employees, not among the found ones, so the detail stays open when a
  // search hides its row. With no choice yet, or a chosen id that a reload no longer brings, the
  // first employee is shown. An empty list gives undefined and no detail card.
  const selected = employees?.find(({ id }) => id === selectedId) ?? employees?.[0];
  const title = t('corporateDashboard.sections.employees');
  // The count depends on employees and not on found, because found is already an empty list before
  // anything is loaded and would announce zero. The query as key mounts a new VirtualList for each
  // submitted search, so nothing it remembers about the former rows carries over.
  return (
    <>
      <SectionCard title={title} aside={isLoading && <Spinner />}>
        <EmployeeSearch onSearch={applySearch} />
        {employees && (
          <p className={css.note} role="status">
            {t('corporateDashboard.employeeCount', { count: found.length })}
          </p>
        )}
        {found.length > 0 && (
          <VirtualList key={query} label={title} items={found}>
            {(employee) => (
              <PersonRow
                name={employee.ad}
                email={employee.email}
                line={placeOf(employee)}
                score={employee.velmoraScore}
                isSelected={employee === selected}
                onClick={() => select(employee.id)}
              />
            )}
          </VirtualList>
        )}
      </SectionCard>
      {selected && <EmployeeDetail employee={selected} worldTop={worldTop} />}
    </>
  );
}

/** Holds the typed text itself, so that typing renders no list. */
function EmployeeSearch({ onSearch }: { onSearch: (query: string) => void }) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  return (
    <SearchForm
      label={t('corporateDashboard.placeholders.searchEmployee')}
      value={typed}
      onChange={setTyped}
      action={t('corporateDashboard.actions.search')}
      onSearch={() => onSearch(typed.trim())}
    />
  );
}

/**
 * Expects an employee from the loaded list and works out the rank by id, since the ranking may
 * hold a different object for the same person.
 */
function EmployeeDetail({ employee, worldTop }: { employee: CorporateEmployee; worldTop?: CorporateEmployee[] }) {
  const { t } = useTranslation();
  // A missing person gives -1 + 1 = 0, which rankText shows as UNKNOWN, and the first gives 0 + 1
  // = 1, shown as #1. Without worldTop the rank stays undefined and its row is left out.
  const rank = worldTop && worldTop.findIndex(({ id }) => id === employee.id) + 1;
  // The server sends 0 for steps and sleep that were not recorded today.
  const sleep = formatNumber(employee.uykuSaat || null, { maximumFractionDigits: 1 });
  // Steps of 0 become null before formatting, as sleep does, but water goes through unchanged, so
  // 0 glasses counts as a real value.
  return (
    <SectionCard title={t('corporateDashboard.sections.employeeDetail')}>
      <ValueRows>
        <ValueRow
          label={t('corporateDashboard.labels.employee')}
          value={<span translate="no">{employee.ad || UNKNOWN}</span>}
        />
        {worldTop && <ValueRow label={t('corporateDashboard.labels.worldRank')} value={rankText(rank)} />}
      </ValueRows>
      <Figures perRow={2}>
        <Figure label={t('corporateDashboard.score.daily')} value={formatPoints(employee.gunlukScore)} />
        <Figure label={t('corporateDashboard.score.monthly')} value={formatPoints(employee.aylikScore)} />
        <Figure label={t('corporateDashboard.score.yearly')} value={formatPoints(employee.yillikScore)} />
        <Figure label={t('corporateDashboard.score.total')} value={formatPoints(employee.toplamScore)} highlight />
      </Figures>
      <Figures>
        <Figure picture="👟" label={t('corporateDashboard.health.steps')} value={formatNumber(employee.adim || null)} />
        <Figure picture="💧" label={t('corporateDashboard.health.water')} value={formatNumber(employee.su)} />
        <Figure picture="😴" label={t('corporateDashboard.health.sleep')} value={sleep} />
      </Figures>
    </SectionCard>
  );
}
