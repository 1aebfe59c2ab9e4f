/*
 * Lays out the heart screen from what `useHeartRate` returns: the current rate with its refresh
 * button and the way to the camera measurement, then the range, chart, hourly and connection
 * cards. The range cards get `rangeSamples` and the chart gets `trend`, so their extremes can
 * differ: ranges come from single readings, while the chart may hold hourly means. Asking for
 * access goes through `prepare`, which is handed to the connection cards.
 */
import { mdiHeartPulse } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { isSameBusinessDay } from '../../core/day/businessDay.ts';
import { formatDateTime, formatTime } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { HeartChart } from '../../ui/charts/HeartChart.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { MeasureSteps } from '../MeasureSteps.tsx';
import { PulseFigure } from '../PulseFigure.tsx';
import css from '../vitals.module.css';
import { ConnectionCards } from './ConnectionCards.tsx';
import { HourlyCard, RangeCard } from './RangeCards.tsx';
import { useHeartRate } from './useHeartRate.ts';

/**
 * The date is added for another day because the current reading need not be of today: a stored one
 * counts for 24 hours, and the health store's latest sample can be older still.
 */
const formatMoment = (time: number) => (isSameBusinessDay(time) ? formatTime(time) : formatDateTime(time));

/** The latest heart rate, its course over a day and its ranges over a week. */
export default function KalpAtisTakip() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { status, heart, sources, isPreparing, prepare } = useHeartRate();
  // `heart` is there as soon as the stored readings are read, so the page does not wait for the
  // health sources to answer.
  if (!heart) return <PendingState page of={status} />;

  // `current` is undefined when no source gave a rate and no stored reading is from the last 24
  // hours. Its `time` is missing when a source gave only a rate; the line about the update is then
  // left out.
  const { current, trend, rangeSamples } = heart;
  // Without the health store's bridge on `phone` there is no eyebrow, the subtitle speaks of the
  // camera, and `ConnectionCards` draws nothing.
  return (
    <ScreenBody
      eyebrow={phone.VelmoraHealthConnect && t('heartWatch.eyebrow')}
      title={t('heartWatch.title')}
      subtitle={t(phone.VelmoraHealthConnect ? 'heartWatch.subtitle' : 'app.home.heartWithCamera')}
    >
      <SectionCard title={t('heartWatch.currentHeartRate')} aside={<RefreshButton of={status} />}>
        <PulseFigure bpm={current?.bpm} isBeating />
        <div className={css.lines}>
          <p className={css.note}>{t(heart.statusKey)}</p>
          {current?.time && (
            <p className={css.note}>{t('heartWatch.updatedAt', { time: formatMoment(current.time) })}</p>
          )}
        </div>
        {status.refreshError !== undefined && <StatusLine tone="danger">{t('heartWatch.fetchError')}</StatusLine>}
        <RaisedButton icon={mdiHeartPulse} onClick={() => navigation.navigate('PpgMeasure')}>
          {t('heartWatch.phoneMeasureButton')}
        </RaisedButton>
      </SectionCard>
      <Later>
        <RangeCard samples={rangeSamples} />
        <SectionCard title={t('heartWatch.chartTitle')} hint={t(heart.hintKey)}>
          {trend.length > 0 && (
            <HeartChart
              readings={trend.map(({ time, bpm }) => ({ bpm, text: formatTime(time) }))}
              label={t('heartWatch.chartTitle')}
            />
          )}
        </SectionCard>
        <HourlyCard samples={rangeSamples} />
        <ConnectionCards sources={sources} isPreparing={isPreparing} onPrepare={prepare} />
        <SectionCard title={t('heartWatch.phoneMeasureTitle')} hint={t('heartWatch.phoneMeasureBody')}>
          <MeasureSteps />
        </SectionCard>
      </Later>
    </ScreenBody>
  );
}
