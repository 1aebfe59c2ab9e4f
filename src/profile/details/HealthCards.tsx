/*
 * Shows the recorded nights with their snoring figures and a chart of recent heart rates. Both
 * cards start from local records of the current user. The night card stays with those, while the
 * heart card also merges in what its refresh returns. Each cuts its list from the end, so the
 * records are expected to run from oldest to newest.
 */
import { useTranslation } from 'react-i18next';
import { isSameBusinessDay } from '../../core/day/businessDay.ts';
import { formatDateTime, formatDay, formatNumber, formatTime } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { getLocalHeartRates, HEART_RATES } from '../../core/records/body/heartRates.ts';
import { HEALTH_METRICS } from '../../core/records/daily/healthMetrics.ts';
import { getLocalSleepSessions, SLEEP_SESSIONS } from '../../core/records/sleep/sleepSessions.ts';
import { uniqueBy } from '../../core/sync/rowList.ts';
import { formatScore } from '../../sleep/sleepFormat.ts';
import { HeartChart } from '../../ui/charts/HeartChart.tsx';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { usableSamples } from '../../vitals/heart/heartRules.ts';
import { refreshHeartWeek } from './healthService.ts';
import css from './Profil.module.css';
import { Lines } from './ProgressStat.tsx';

const NIGHTS_SHOWN = 3;
const HEART_RATES_SHOWN = 48;

export function SnoreCard() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({
    // Takes the last three sessions and puts the latest on top: n1 to n5 becomes n5, n4, n3. The
    // slice has to come before reverse, both to pick the right end and because reverse works in
    // place: this way it turns the copy and not the array that was handed over.
    read: async ({ id }) => (await getLocalSleepSessions(id)).slice(-NIGHTS_SHOWN).reverse(),
    watch: [SLEEP_SESSIONS],
  });
  const nights = status.data;
  // Stays 0 until the read is done. The hint appears only from two nights on, because with 0 or 1
  // the condition yields false.
  const count = nights?.length ?? 0;
  return (
    <SectionCard
      title={t('profileScreen.snoreRecordsTitle')}
      hint={count > 1 && t('profileScreen.lastSnoreRecords', { count })}
      aside={
        <LinkButton onClick={() => navigation.navigate('UykuTakipEkrani')}>
          {t('profileScreen.sleepTrackingLink')}
        </LinkButton>
      }
    >
      {!nights && <PendingState of={status} />}
      {nights?.length === 0 && <Lines lines={[t('profileScreen.noSnoreSession')]} />}
      {nights?.map((night) => (
        <div key={night.id} className={css.stat}>
          <div className={css.statHead}>
            <h3 className={css.label}>{formatDateTime(night.startedAt)}</h3>
            <Badge>{t('profileScreen.scoreInline', { score: formatScore(night.sleepScore) })}</Badge>
          </div>
          <Lines
            lines={[
              t('profileScreen.snoreMinutesLine', {
                minutes: formatNumber(night.totalSnoreMinutes, { maximumFractionDigits: 1 }),
                count: night.snoreCount,
              }),
              t('profileScreen.snoreSoundLine', { avg: formatNumber(night.avgDb), peak: formatNumber(night.peakDb) }),
              t('profileScreen.trackingDurationLine', { minutes: formatNumber(night.totalDurationMinutes) }),
            ]}
          />
        </div>
      ))}
    </SectionCard>
  );
}

export function HeartCard() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => getLocalHeartRates(id),
    refresh: ({ id }) => refreshHeartWeek(id),
    watch: [HEART_RATES, HEALTH_METRICS],
  });
  // Local and fetched readings can cover the same moments, so they are joined and reduced to one
  // reading per time stamp. Either side may still be missing, which the empty arrays cover;
  // fetched readings alone are enough to draw the chart.
  const samples = uniqueBy([...(status.data ?? []), ...(status.remote ?? [])], ({ time }) => String(time));
  // The filter runs before the cut, so unusable samples do not take up any of the 48 places: 60
  // usable readings leave the last 48.
  const shown = usableSamples(samples).slice(-HEART_RATES_SHOWN);
  // Undefined if no usable reading is left. The card then shows the empty text once the local read
  // has delivered, even if it delivered an empty array, and the pending state before that.
  const latest = shown.at(-1);
  const title = t('profileScreen.heartRate');
  // Readings of the current business day are told apart by their time, older ones by their day.
  const textOf = (time: number) => (isSameBusinessDay(time) ? formatTime(time) : formatDay(time));
  return (
    <SectionCard title={title} aside={<RefreshButton of={status} />}>
      {latest ? (
        <>
          <div>
            <p className={css.label}>{t('profileScreen.latestHeartRateLine', { bpm: formatNumber(latest.bpm) })}</p>
            <Lines lines={[formatDateTime(latest.time)]} />
          </div>
          <HeartChart label={title} readings={shown.map(({ time, bpm }) => ({ bpm, text: textOf(time) }))} />
        </>
      ) : status.data ? (
        <Lines lines={[t('profileScreen.emptyData')]} />
      ) : (
        <PendingState of={status} />
      )}
    </SectionCard>
  );
}
