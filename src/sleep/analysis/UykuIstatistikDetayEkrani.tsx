/*
 * Shows the statistics of one period: averages, a score chart, a duration chart and a list of
 * nights. The stored history is read once and shaped in two ways. The window has an entry for each
 * day, recorded or not, and feeds the charts, while the tracked nights of the stats feed the count
 * and the list. The refresh goes through refreshSleep, and the screen watches the stored days.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDate, formatDateRange, formatDay, formatNumber } from '../../core/i18n/format.ts';
import type { ScreenProps } from '../../core/navigation/routes.ts';
import {
  getLocalSleepDayHistory,
  refreshSleep,
  type SleepDayRecord,
  type SleepPeriod,
} from '../../core/records/sleep/sleep.ts';
import { SLEEP_DAYS } from '../../core/records/sleep/sleepDays.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { formatCount, formatMinutes, formatScore, formatSleepDurationLabel } from '../sleepFormat.ts';
import css from './analysis.module.css';
import { DurationChart, ScoreChart } from './NightCharts.tsx';
import { RangeFigures } from './RangeFigures.tsx';
import { getSleepStageLabel } from './sleepQuality.ts';
import { buildRangeStats, lastDayKeys, PERIOD_DAYS, stageMinutesOf } from './sleepStats.ts';

const PAGE_SIZE = 30;

async function readPeriod(userId: string, period: SleepPeriod) {
  const history = await getLocalSleepDayHistory(userId);
  // Looking days up by key spares a search through the history for each day of the window. A day
  // without a record gives undefined, which the charts later draw as 0.
  const byDay = new Map(history.map((day) => [day.dayKey, day]));
  // The window and the stats share this moment, so the charts and the averages cover the same
  // days.
  const now = Date.now();
  return {
    window: lastDayKeys(PERIOD_DAYS[period], now).map((dayKey) => ({ dayKey, day: byDay.get(dayKey) })),
    stats: buildRangeStats(history, PERIOD_DAYS[period], now),
  };
}

/** Lists what was measured of the day: stages come from a health store, snoring from a recording. */
function DayRow({ day }: { day: SleepDayRecord }) {
  const { t } = useTranslation();
  // The label also serves as the React key of its entry, so no two figures of a day may share one.
  const figures = [[t('app.sleep.duration'), formatSleepDurationLabel(day.durationMinutes)]];
  // The sound level, not the minutes, tells whether there was a recording: a quiet night with a
  // peak of 40 and no snoring still gets its row, with 0 minutes.
  if (day.peakDb > 0) figures.push([t('app.sleep.snore'), formatMinutes(day.totalSnoreMinutes, 1)]);
  // One measured stage is enough to list all four, so a night with deep sleep but no rem sleep
  // shows rem as zero.
  if (stageMinutesOf(day) > 0) {
    for (const type of ['rem', 'deep', 'light', 'awake'] as const) {
      // The field name is put together from the stage, for example deep gives deepMinutes. A stage
      // added to the list needs a record field named the same way.
      figures.push([getSleepStageLabel(type), formatSleepDurationLabel(day[`${type}Minutes`])]);
    }
  }
  if (day.cycleCount > 0) figures.push([t('sleepAnalysis.latestSleepCycles'), formatCount(day.cycleCount)]);
  if (day.stageCount > 0) figures.push([t('sleepAnalysis.latestSleepStages'), formatCount(day.stageCount)]);
  return (
    <li className={css.day}>
      <div className={css.spread}>
        <h3>{day.startTime && day.endTime ? formatDateRange(day.startTime, day.endTime) : formatDate(day.dayKey)}</h3>
        <Badge>{formatScore(day.sleepScore)}</Badge>
      </div>
      <dl>
        {figures.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </li>
  );
}

export default function UykuIstatistikDetayEkrani({ route }: ScreenProps<'UykuIstatistikDetayEkrani'>) {
  const { t } = useTranslation();
  const asked = route.params?.period ?? 'haftalik';
  // A missing period has become haftalik by now, while a period that PERIOD_DAYS does not know
  // becomes yillik. From here on, the period is fit for the lookup in readPeriod and for the
  // translation keys.
  const period = asked in PERIOD_DAYS ? asked : 'yillik';
  // This counts the nights listed, not the pages. With 75 nights the list shows 30, then 60, then
  // all of them, and the button goes because 75 is not above 90.
  const [rowCount, setRowCount] = useState(PAGE_SIZE);
  const screen = useScreenData({
    read: ({ id }) => readPeriod(id, period),
    refresh: ({ id }) => refreshSleep(id),
    watch: [SLEEP_DAYS],
    scope: period,
  });
  if (!screen.data) return <PendingState page of={screen} />;
  // This window is the list of days and hides the browser's global of the same name for the rest
  // of the component. The list at the bottom takes its rows from the end of tracked and reverses
  // them, so it relies on tracked running from oldest to newest.
  const { window, stats } = screen.data;
  const ticks = window.map(({ dayKey }) =>
    period === 'yillik' ? formatDate(dayKey, { month: 'short' }) : formatDay(dayKey),
  );
  // Days and ticks are matched by index, so both must come from the same window without any
  // filtering. A day without a record stays in as 0, or the later nights would slide under the
  // wrong labels.
  const chartOf = (titleKey: string, figure: 'sleepScore' | 'durationMinutes') => ({
    title: t(titleKey),
    nights: window.map(({ day }, i) => ({ value: day?.[figure] ?? 0, tick: ticks[i] ?? '' })),
  });
  const scores = chartOf('sleepAnalysis.scoreTrend', 'sleepScore');
  const durations = chartOf('sleepAnalysis.duration', 'durationMinutes');

  return (
    <ScreenBody title={t(`app.sleep.statistics.${period}`)} subtitle={t('app.sleep.statisticsHint')}>
      <SectionCard
        title={t(`app.sleep.summary.${period}`)}
        aside={<Badge>{t('app.sleep.nightCount', { value: formatNumber(stats.tracked.length) })}</Badge>}
      >
        <RangeFigures stats={stats} />
      </SectionCard>
      <SectionCard title={scores.title}>
        <ScoreChart {...scores} />
      </SectionCard>
      <Later>
        <SectionCard title={durations.title}>
          <DurationChart {...durations} />
        </SectionCard>
        <SectionCard title={t('app.sleep.dailyRecords')}>
          {stats.tracked.length === 0 ? (
            <EmptyState picture="🌙" text={t('app.sleep.emptyPeriod')} />
          ) : (
            <ul>
              {stats.tracked
                .slice(-rowCount)
                .reverse()
                .map((day) => (
                  <DayRow key={day.dayKey} day={day} />
                ))}
            </ul>
          )}
          {stats.tracked.length > rowCount && (
            <LinkButton onClick={() => setRowCount(rowCount + PAGE_SIZE)}>{t('app.sleep.showMore')}</LinkButton>
          )}
        </SectionCard>
      </Later>
    </ScreenBody>
  );
}
