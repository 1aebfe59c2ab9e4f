/*
 * Builds the main sleep screen from the stored records and from what the refresh brings back from
 * the health store. One hook reads, refreshes and derives everything in a single step, and the
 * screen only lays out the result. The cards about a single night need a latest night; without
 * one, a button to the tracking screen takes their place, while the week's cards stay.
 */
import { mdiWeatherNight } from '@mdi/js';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { SLEEP_DAYS } from '../../core/records/sleep/sleepDays.ts';
import { SLEEP_SESSIONS } from '../../core/records/sleep/sleepSessions.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './analysis.module.css';
import { NO_HEALTH_SLEEP } from './healthNights.ts';
import { FactorCard, NightFacts, StageCard, StageTimeline } from './LatestNight.tsx';
import { RangeFigures } from './RangeFigures.tsx';
import { ScoreHero } from './ScoreHero.tsx';
import { fetchUykuVerisi, readSleepRecords } from './sleepAnalysisService.ts';
import { buildRangeStats, PERIOD_DAYS, PERIODS } from './sleepStats.ts';
import { buildSleepAnalysis } from './sleepTrend.ts';
import { WeekCards } from './WeekCards.tsx';

function useSleepAnalysis() {
  const screen = useScreenData({
    // The read covers local records only, so the screen can show stored nights before the refresh
    // has finished.
    read: ({ id }) => readSleepRecords(id),
    refresh: ({ id }) => fetchUykuVerisi(id),
    watch: [SLEEP_SESSIONS, SLEEP_DAYS],
  });
  // The fallback is a shared constant and not a new object, because the memo below compares remote
  // by identity and would otherwise run again on each render.
  const { data, remote = NO_HEALTH_SLEEP } = screen;
  const analysis = useMemo(() => {
    if (!data) return undefined;
    // One moment serves the ranges and the analysis alike, so both count their days back from the
    // same day even when midnight is near.
    const now = Date.now();
    // The period travels with its figures because the screen needs it as list key and as part of
    // the heading's translation key.
    const ranges = PERIODS.map((period) => ({
      period,
      stats: buildRangeStats(data.dayHistory, PERIOD_DAYS[period], now),
    }));
    return { ...buildSleepAnalysis(data, remote, now), ranges };
  }, [data, remote]);
  // This looks at screen.remote and not at the remote above, whose fallback would hide that
  // nothing has arrived. A failed refresh ends the loading as well, or the score card would keep
  // its spinner when there is no night.
  const isLoading = screen.remote === undefined && screen.refreshError === undefined;
  return { screen, analysis, isLoading };
}

export default function UykuAnalizEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { screen, analysis, isLoading } = useSleepAnalysis();
  // The return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (!analysis) return <PendingState page of={screen} />;
  const { latest, trend, stageTimeline, snoreNights, ranges } = analysis;

  return (
    <ScreenBody title={t('sleepAnalysis.title')}>
      <ScoreHero latest={latest} trend={trend} isLoading={isLoading} />
      {!latest && (
        <RaisedButton wide icon={mdiWeatherNight} onClick={() => navigation.navigate('UykuTakipEkrani')}>
          {t('sleepTracking.title')}
        </RaisedButton>
      )}
      <div className={css.periods}>
        {PERIODS.map((period) => (
          <RaisedButton
            key={period}
            small
            look="soft"
            tone="light"
            onClick={() => navigation.navigate('UykuIstatistikDetayEkrani', { period })}
          >
            {t(`app.sleep.detail.${period}`)}
          </RaisedButton>
        ))}
      </div>
      <Later>
        {latest && (
          <>
            <NightFacts night={latest} />
            <FactorCard night={latest} />
            <StageCard night={latest} />
            {stageTimeline.length > 0 && <StageTimeline stages={stageTimeline} />}
            <SectionCard title={t('app.sleep.historyTitle')} hint={t('app.sleep.historyHint')}>
              {ranges.map(({ period, stats }) => (
                <div key={period} className={css.stack}>
                  <div className={css.spread}>
                    <h3>{t(`app.sleep.summary.${period}`)}</h3>
                    <Badge>{t('app.sleep.nightCount', { value: stats.tracked.length })}</Badge>
                  </div>
                  <RangeFigures stats={stats} />
                </div>
              ))}
            </SectionCard>
          </>
        )}
        <WeekCards trend={trend} snoreNights={snoreNights} hasNights={latest !== undefined} />
      </Later>
    </ScreenBody>
  );
}
