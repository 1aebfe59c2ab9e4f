import { mdiShareVariantOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatDay, formatNumber } from '../../core/i18n/format.ts';
import { LineChart } from '../../ui/charts/LineChart.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { CHART, type ShareWeightChart } from './bodyProgress.ts';
import css from './ShareCard.module.css';
import type { ShareStatCard } from './shareCards.ts';

export function ShareCard({ card, onShare }: { card: ShareStatCard; onShare: (message: string) => void }) {
  const { t } = useTranslation();
  const { icon, title, value, detail, shareText, chart } = card;
  return (
    <SectionCard className={css.card}>
      <div className={css.row}>
        <span className={css.icon} aria-hidden="true">
          {icon}
        </span>
        <div className={css.words}>
          <h2 className={css.title}>{title}</h2>
          <p className={css.value}>{value}</p>
          <p className={css.quiet}>{detail}</p>
        </div>
        <button
          type="button"
          className={css.share}
          aria-label={`${t('share.button')}: ${title}`}
          disabled={!shareText}
          onClick={() => shareText && onShare(shareText)}
        >
          <Icon path={mdiShareVariantOutline} size={22} />
        </button>
      </div>
      {chart && <WeightChart chart={chart} />}
    </SectionCard>
  );
}

function WeightChart({ chart: { points, min, max, dates } }: { chart: ShareWeightChart }) {
  const { t } = useTranslation();
  const kg = (weight: number) => t('app.social.units.kg', { value: formatNumber(weight, 1) });
  const label = t('share.stats.bodyProgress.graphLabelWithCount', { count: points.length });
  return (
    <div className={css.chart}>
      <p className={css.quiet}>{`${kg(min)} – ${kg(max)}`}</p>
      <LineChart
        width={CHART.width + 2 * CHART.margin}
        height={CHART.height}
        points={points.map(({ x, y }) => ({ x: x + CHART.margin, y }))}
        label={label}
      />
      <div className={`${css.quiet} ${css.dates}`}>
        <span>{formatDay(dates[0] ?? '')}</span>
        <span>{label}</span>
        <span>{formatDay(dates.at(-1) ?? '')}</span>
      </div>
    </div>
  );
}
