import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { mergeDayTrends } from '../../core/records/daily/dayTrends.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { GroupHeading } from '../../ui/layout/GroupHeading.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { WELLNESS_RECORDS } from '../wellnessDay.ts';
import css from './VIEkrani.module.css';
import { VieStatsCard } from './VieStatsCard.tsx';
import { calculateVie, getVieLabel, MOST_POINTS, type ViePart } from './vieRules.ts';
import { readVieSources, refreshVieSources } from './vieService.ts';
import { buildVieDays, buildVieStats, type VieDay } from './vieStats.ts';

const PARTS = Object.keys(MOST_POINTS) as ViePart[];

/** Parts that are measured, and earn nothing until they were. */
const isUnknown = (part: ViePart, today: VieDay) => (part === 'steps' || part === 'sleep') && today[part] === 0;

/** The recovery index: today's with its six parts, then the averages of the stored days. */
export default function VIEkrani() {
  const { t } = useTranslation();
  const status = useScreenData({ read: readVieSources, refresh: refreshVieSources, watch: WELLNESS_RECORDS });
  const { data, remote } = status;
  if (!data) return <PendingState page of={status} />;

  const days = buildVieDays(mergeDayTrends(data.trends, remote), data.body);
  const today = days.at(-1) as VieDay;
  const { breakdown } = calculateVie(today);
  const summary = t('vie.summary', {
    steps: formatNumber(today.steps || null),
    sleep: formatNumber(today.sleep || null, { maximumFractionDigits: 1 }),
    water: formatNumber(today.water, { maximumFractionDigits: 1 }),
    heart: formatNumber(today.heart || null),
  });
  const bmi = today.bmi && t('profileScreen.shareStatsBmi', { value: formatNumber(today.bmi, 1) });

  return (
    <ScreenBody>
      <HeroCard
        eyebrow={t('vie.eyebrow')}
        headline={t('vie.title')}
        text={t('vie.date', { value: formatDateTime(data.readAt) })}
      >
        <p className={css.badge}>
          <svg className={css.ring} viewBox="0 0 100 100" aria-hidden="true">
            <circle cx="50" cy="50" r="41" />
            {today.vie !== null && (
              <circle
                cx="50"
                cy="50"
                r="41"
                pathLength={100}
                strokeDasharray={`${today.vie} 100`}
                className={css.reached}
              />
            )}
          </svg>
          <strong className={css.index}>{formatNumber(today.vie)}</strong>{' '}
          {today.vie !== null && t(`vie.labels.${getVieLabel(today.vie)}`)}
        </p>
        {/* A word joiner after the hyphen keeps "75-100" on one line. */}
        <p className={css.range}>{t('vie.range').replace(/-(?=\d)/g, '-\u2060')}</p>
      </HeroCard>
      <SectionCard title={t('vie.realData')} hint={bmi ? `${summary} • ${bmi}` : summary}>
        <ValueRows>
          {PARTS.map((part) => {
            const label = t(`vie.breakdown.${part}`);
            return (
              <ValueRow
                key={part}
                label={label}
                value={
                  isUnknown(part, today) ? UNKNOWN : t('vie.pointsValue', { value: formatNumber(breakdown[part]) })
                }
                description={
                  <div className={css.bar}>
                    <ProgressBar share={breakdown[part] / MOST_POINTS[part]} label={label} size="thin" />
                  </div>
                }
              />
            );
          })}
        </ValueRows>
      </SectionCard>
      <Later>
        <Averages days={days} />
      </Later>
    </ScreenBody>
  );
}

function Averages({ days }: { days: VieDay[] }) {
  const { t } = useTranslation();
  return (
    <>
      <GroupHeading>{t('vie.stats.sectionTitle')}</GroupHeading>
      {buildVieStats(days).map((period) => (
        <VieStatsCard key={period.key} period={period} />
      ))}
    </>
  );
}
