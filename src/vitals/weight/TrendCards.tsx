import { useTranslation } from 'react-i18next';
import { formatDate, formatDateTime, formatNumber } from '../../core/i18n/format.ts';
import type { Weighing } from '../../core/records/body/bodyMetrics.ts';
import { LineChart } from '../../ui/charts/LineChart.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import shared from '../vitals.module.css';
import { formatFigure, formatKg } from './formatWeight.ts';
import css from './weight.module.css';
import { buildChartPoints, type PeriodStatsSummary, type ProjectionSummary } from './weightTrend.ts';

const PROJECTIONS = {
  noGoal: ['blue', 'body.projectionMissingGoal', 'body.projectionNeedGoal'],
  needHistory: ['blue', 'body.projectionNeedHistory', 'body.projectionNeedHistoryBody'],
  reached: ['success', 'body.projectionReached', 'body.projectionReachedBody'],
  noPace: ['warning', 'body.projectionNoPace', 'body.projectionNoPaceBody'],
  tooFast: ['warning', 'app.vitals.tooFast', 'app.vitals.tooFastBody'],
  onTheWay: ['success', 'body.projectionMessage', 'body.projectionRate'],
} as const;

export function ProjectionCard({ projection }: { projection: ProjectionSummary }) {
  const { t } = useTranslation();
  const [tone, headline, detail] = PROJECTIONS[projection.kind];
  const pace =
    'kgPerWeek' in projection
      ? {
          date: formatDate(projection.expectedAt),
          rate: formatNumber(projection.kgPerWeek, { maximumFractionDigits: 2 }),
        }
      : {};
  return (
    <SectionCard title={t('body.projectionTitle')} tone={tone}>
      <div className={shared.lines}>
        <p className={shared.lead}>{t(headline, pace)}</p>
        <p className={shared.text}>{t(detail, pace)}</p>
      </div>
      {!('days' in projection) && <p className={shared.note}>{t('body.projectionMetaWaiting')}</p>}
      {'days' in projection && projection.days > 0 && (
        <p className={shared.note}>
          {t('body.projectionMeta', {
            firstDate: formatDate(projection.firstAt),
            lastDate: formatDate(projection.lastAt),
            days: formatNumber(projection.days),
          })}
        </p>
      )}
    </SectionCard>
  );
}

/** Room for the labels around the chart's box. */
const MARGIN = 16;

export function WeightChartCard({ history }: { history: Weighing[] }) {
  const { t } = useTranslation();
  const points = buildChartPoints(history);
  if (points.length === 0) {
    return (
      <SectionCard title={t('body.chart')}>
        <EmptyState picture="⚖️" text={t('body.emptyChart')} />
      </SectionCard>
    );
  }
  const box = { left: MARGIN, right: MARGIN + 300, top: MARGIN + 140, bottom: MARGIN + 140 };
  return (
    <SectionCard title={t('body.chart')}>
      <LineChart
        width={box.right + MARGIN}
        height={box.bottom + 1}
        axes={box}
        points={points.map(({ x, y, weight }) => ({ x: x + MARGIN, y: y + MARGIN, text: formatFigure(weight) }))}
        dotRadius={4}
        label={t('body.chart')}
      />
      <ValueRows>
        {points.toReversed().map(({ recordedAt, weight }) => (
          <ValueRow key={recordedAt} label={formatDateTime(recordedAt)} value={formatKg(weight)} />
        ))}
      </ValueRows>
    </SectionCard>
  );
}

const TONES = { positive: 'success', warning: 'warning', neutral: 'info' } as const;

function PeriodStats({ stats }: { stats: PeriodStatsSummary }) {
  const { t } = useTranslation();
  const averageWeight = formatKg(stats.averageWeight);
  return (
    <section className={css.period} aria-label={t(`body.stats.${stats.key}Title`)}>
      <header>
        <div>
          <h3>{t(`body.stats.${stats.key}Title`)}</h3>
          <p className={shared.note}>{t(`body.stats.${stats.key}Subtitle`)}</p>
        </div>
        <Badge tone="slate">{t('body.stats.recordCount', { count: stats.recordCount })}</Badge>
      </header>
      <Figures>
        <Figure label={t('body.stats.averageWeight')} value={averageWeight} />
        <Figure label={t('body.stats.averageBmi')} value={formatNumber(stats.averageBmi, 1)} />
        <Figure label={t('body.stats.netChange')} value={formatKg(stats.averageChange, 'exceptZero')} />
      </Figures>
      {stats.comment && (
        <StatusLine tone={TONES[stats.tone]}>
          {t(`body.stats.comment${stats.comment}`, { weight: averageWeight })}
        </StatusLine>
      )}
    </section>
  );
}

export function StatsCard({ periods }: { periods: PeriodStatsSummary[] }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('body.stats.sectionTitle')} hint={t('body.stats.sectionSubtitle')}>
      {periods.map((stats) => (
        <PeriodStats key={stats.key} stats={stats} />
      ))}
    </SectionCard>
  );
}
