/*
 * Decides which company the signed-in account may see and which view of it to show. The account is
 * read first, then resolved to a company; without one the screen ends at a notice with a way back.
 * A manager or demo user gets the full dashboard with staff, invitations and rankings, and other
 * accounts get only the company card. Each view loads its own data, and the manager's cards share
 * those results, so one refresh button renews them together. Rankings across companies are worked
 * out only for the demo.
 */
import { mdiLogout } from '@mdi/js';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { refreshProfile } from '../../core/records/account/profile.ts';
import { resolveCorporateAccess } from '../../core/session/session.ts';
import { askAndSignOut } from '../../profile/signOutQuestion.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { AccountHint } from '../../ui/layout/AccountHint.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { Columns, ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { CountriesCard } from '../CountriesCard.tsx';
import { NoAccess } from '../NoAccess.tsx';
import { countCountries } from '../rows.ts';
import { messageOf } from '../serverCalls.ts';
import { refreshAll, useServerData } from '../useServerData.ts';
import { CompanyCard } from './CompanyCard.tsx';
import { averageScore, compareGlobally } from './corporateRules.ts';
import { loadCompany, loadEmployees, loadInvites, resolveCompany, type ShownCompany } from './corporateService.ts';
import { DEMO_EMPLOYEES } from './demoCompany.ts';
import { EmployeeCards } from './EmployeeCards.tsx';
import { InvitesCard } from './InvitesCard.tsx';
import { GlobalCard, PodiumCard } from './RankingCards.tsx';

export default function KurumsalDashboard({ route }: ScreenProps<'KurumsalPanel'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // The signed-in user is itself the data here, so read just hands it back, and only refresh goes
  // out to renew the profile.
  const account = useScreenData({ read: async (user) => user, refresh: (user) => refreshProfile(user.id) });
  // Returning early is allowed because no hook follows in this component. A hook added below this
  // line would break React's fixed hook order.
  if (!account.data) return <PendingState page of={account} />;

  // The id in the route is only a wish: a real account gets its own company regardless, and a demo
  // user gets the asked one if it is a known demo company, such as kuzey.
  const shown = resolveCompany(resolveCorporateAccess(account.data), route.params?.kurumsalId);
  if (!shown) {
    return (
      <NoAccess
        eyebrow={t('corporateDashboard.restricted.eyebrow')}
        title={t('corporateDashboard.restricted.title')}
        body={t('corporateDashboard.restricted.body')}
        action={t('corporateDashboard.restricted.back')}
        onLeave={() => navigation.navigate('IlkEkran')}
      />
    );
  }
  // The demo user sees the manager's view whatever its userType. Two separate components let each
  // view have its own hooks, so an ordinary employee's screen never starts the staff and
  // invitation loads.
  const View = shown.isDemo || account.data.userType === 'corporate_manager' ? ManagerView : EmployeeView;
  // With the id as key, a change of company mounts the view anew and none of the former company's
  // loaded data or selections stay on screen.
  return <View key={shown.id} shown={shown} />;
}

/**
 * Loads the company record alone and tells the reader that the rest is for managers.
 */
function EmployeeView({ shown }: { shown: ShownCompany }) {
  const { t } = useTranslation();
  const company = useServerData(() => loadCompany(shown));
  return (
    <ScreenBody title={t('corporateDashboard.title')} aside={<RefreshButton of={company} />}>
      <LoadFailure error={company.error} />
      <CompanyCard of={company} />
      <StatusLine>{t('app.corporate.managerOnly')}</StatusLine>
      <LogOutButton />
    </ScreenBody>
  );
}

/**
 * Three independent loads, so one that fails or is slow does not hold back the cards of the
 * others.
 */
function ManagerView({ shown }: { shown: ShownCompany }) {
  const { t } = useTranslation();
  const company = useServerData(() => loadCompany(shown));
  const staff = useServerData(() => loadEmployees(shown));
  const invites = useServerData(() => loadInvites(shown));
  const employees = staff.data;
  // The only other companies are invented ones, so a real company is compared with nobody.
  const world = useMemo(
    () => (shown.isDemo && employees ? compareGlobally(employees, DEMO_EMPLOYEES) : undefined),
    [shown.isDemo, employees],
  );
  // In the demo the countries are counted over all companies' people, otherwise over the company's
  // own staff.
  const counted = world?.everybody ?? employees;
  // One entry per person goes in, so the card counts people and not companies. The demo's eight
  // people give four for Turkiye, two for Almanya and one each for Hollanda and Ingiltere.
  const countries = useMemo(() => counted && countCountries(counted.map(({ ulke }) => ulke)), [counted]);

  // One line reports the staff error or else the company error; a failed invitation load is
  // reported inside InvitesCard. The podium needs at least one employee, while the two figures are
  // there from the start and receive undefined until staff has loaded.
  return (
    <ScreenBody
      wide
      title={t('corporateDashboard.title')}
      subtitle={t('corporateDashboard.subtitle')}
      aside={<RefreshButton of={refreshAll(company, staff, invites)} />}
    >
      {shown.isDemo && <AccountHint text={t('app.corporate.sample')} />}
      <LoadFailure error={staff.error ?? company.error} />
      <Figures perRow={2}>
        <Figure label={t('corporateDashboard.hero.activeEmployees')} value={formatNumber(employees?.length)} />
        <Figure
          label={t('corporateDashboard.hero.averageScore')}
          value={formatNumber(employees && averageScore(employees))}
        />
      </Figures>
      <Columns
        first={
          <>
            <CompanyCard of={company} employeeCount={employees?.length} />
            <InvitesCard of={invites} shown={shown} companyName={company.data?.sirket_adi} />
          </>
        }
        second={
          <>
            <EmployeeCards of={staff} worldTop={world?.top} />
            {employees && employees.length > 0 && <PodiumCard employees={employees} />}
            {countries && (
              <CountriesCard title={t('corporateDashboard.sections.countryDistribution')} counts={countries} />
            )}
          </>
        }
      />
      {world && <GlobalCard world={world} />}
      <LogOutButton />
    </ScreenBody>
  );
}

/**
 * Prefers the message carried by the error and falls back to the general text when that is empty.
 * Without an error it returns false, which React renders as nothing.
 */
function LoadFailure({ error }: { error: unknown }) {
  const { t } = useTranslation();
  return error !== undefined && <StatusLine tone="warning">{messageOf(error) || t('app.admin.loadFailed')}</StatusLine>;
}

function LogOutButton() {
  const { t } = useTranslation();
  const { isBusy, run } = useBusy();
  return (
    <RaisedButton look="soft" tone="light" icon={mdiLogout} busy={isBusy} onClick={() => run(() => askAndSignOut())}>
      {t('corporateDashboard.actions.logout')}
    </RaisedButton>
  );
}
