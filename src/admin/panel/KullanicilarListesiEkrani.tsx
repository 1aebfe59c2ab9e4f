/*
 * Draws the administrators' dashboard. Three reads feed it: the dashboard answer supplies members,
 * foods and data mode, the second supplies the mail settings, and the third the ratings. Member
 * figures are not read but worked out from the member list, and the same result serves the
 * figures, the summary and the countries card. The cards stand in two columns, and a change made
 * to a member can reload the dashboard answer, which renews everything derived from it.
 */
import { mdiBarcodeScan, mdiHomeOutline } from '@mdi/js';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { Columns, ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { CountriesCard } from '../CountriesCard.tsx';
import { refreshAll, useServerData } from '../useServerData.ts';
import { AdminOnly, AdminRefusal } from './AdminOnly.tsx';
import { AiFoodsCard } from './AiFoodsCard.tsx';
import { MailCard } from './MailCard.tsx';
import { MemberCards } from './MemberCards.tsx';
import { MenuFoodsCard } from './MenuFoodsCard.tsx';
import { PushCard } from './PushCard.tsx';
import { averageRating, memberMetrics } from './panelRules.ts';
import { loadDashboard, loadEmailSettings, loadFeedbackData } from './panelService.ts';
import { RatingsCard } from './RatingsCard.tsx';
import { SpeedCard } from './SpeedCard.tsx';
import { TaskCards } from './TaskCards.tsx';

export default function KullanicilarListesiEkrani() {
  return (
    <AdminOnly>
      <Panel />
    </AdminOnly>
  );
}

function Panel() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // The whole result is kept, not just its data, because the refresh button and the member cards
  // need to start this read again.
  const dashboard = useServerData(loadDashboard);
  const mail = useServerData(loadEmailSettings);
  // Only the data is taken here, so ratings that are still loading or could not be read are both
  // undefined to the figures and the card.
  const ratings = useServerData(loadFeedbackData).data;
  // There is no data before the first answer. The empty object keeps the destructuring from
  // throwing and leaves every name undefined, which the member and food cards show as loading.
  const { members, foods, mode, isComplete, isRefused } = dashboard.data ?? {};
  // An administrator is a member too: no member at all means that the list did not come.
  const metrics = useMemo(() => (members?.length ? memberMetrics(members, new Date()) : undefined), [members]);
  // The dashboard answer can refuse even after AdminOnly has let the screen through, and then the
  // same refusal page appears. The return has to stay below the hooks, because React needs the
  // same hooks in the same order on each render.
  if (isRefused) return <AdminRefusal />;

  // The key is the last part of an adminDashboard.metrics translation key, so a new figure needs a
  // label there.
  const figure = (key: string, value: string) => <Figure label={t(`adminDashboard.metrics.${key}`)} value={value} />;
  // First column. The metrics are read with ?. because they are undefined until a member list with
  // at least one entry has come.
  const service = (
    <>
      <SpeedCard />
      <PushCard />
      <MailCard of={mail} />
      <SectionCard title={t('adminDashboard.summary.title')}>
        <ValueRows>
          <ValueRow label={t('adminDashboard.summary.newUsersThisMonth')} value={formatNumber(metrics?.newThisMonth)} />
          <ValueRow label={t('adminDashboard.summary.inactiveUsers')} value={formatNumber(metrics?.inactive)} />
        </ValueRows>
      </SectionCard>
      <RatingsCard ratings={ratings} />
    </>
  );
  // Second column. The countries, task and food cards are passed as children because MemberCards
  // places them between its search and its list. Giving it the dashboard's reload means that a
  // changed member is read anew together with the metrics.
  const content = (
    <Later>
      <MemberCards members={members} onChanged={dashboard.reload}>
        {metrics && <CountriesCard title={t('adminDashboard.countries.title')} counts={metrics.byCountry} />}
        <TaskCards />
        <AiFoodsCard foods={foods} />
      </MemberCards>
      <MenuFoodsCard />
    </Later>
  );

  // The comparison with false is deliberate: isComplete is undefined before the first answer, and
  // that must not raise the warning. In the figures, mode 'canli' picks the 'live' label, another
  // non-empty mode picks 'local', and a missing one shows UNKNOWN. The average is worked out only
  // once the ratings are there.
  return (
    <ScreenBody
      wide
      eyebrow={t('adminDashboard.eyebrow')}
      title={t('adminDashboard.title')}
      subtitle={t('adminDashboard.subtitle')}
      aside={<RefreshButton of={refreshAll(dashboard, mail)} />}
    >
      {isComplete === false && <StatusLine tone="warning">{t('app.admin.loadFailed')}</StatusLine>}
      <Figures perRow={7}>
        {figure('totalUsers', formatNumber(metrics?.total))}
        {figure('activeUsers', formatNumber(metrics?.active))}
        {figure('corporateUsers', formatNumber(metrics?.corporate))}
        {figure('countries', formatNumber(metrics?.countries))}
        {figure('dataMode', mode ? t(`adminDashboard.modes.${mode === 'canli' ? 'live' : 'local'}`) : UNKNOWN)}
        {figure('appRatings', formatNumber(ratings?.length))}
        {figure('averageStars', formatNumber(ratings && averageRating(ratings), 1))}
      </Figures>
      <ButtonRow>
        <RaisedButton icon={mdiBarcodeScan} onClick={() => navigation.navigate('BarkodGidaEkrani', { mode: 'admin' })}>
          {t('adminDashboard.actions.addFoodByBarcode')}
        </RaisedButton>
        <RaisedButton
          look="soft"
          tone="light"
          icon={mdiHomeOutline}
          onClick={() => navigation.navigate('AnaSayfaCanliEntegre')}
        >
          {t('adminDashboard.actions.backHome')}
        </RaisedButton>
      </ButtonRow>
      <Columns first={service} second={content} />
    </ScreenBody>
  );
}
