import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import type { FinishedDay } from './friendService.ts';
import { messageText } from './friendTexts.ts';

export function FriendSummaryCard({ summary, points }: FinishedDay) {
  const { t } = useTranslation();
  const line = (name: 'netCalories' | 'weightChange' | 'nextWeight' | 'nextFatRate' | 'effectiveBurn') =>
    t(`friendGame.${name}`, { value: formatNumber(summary[name], { maximumFractionDigits: 2 }) });
  const { healthyCount: healthy, limitedCount: limited, unhealthyCount: unhealthy } = summary;
  return (
    <SectionCard title={t('friendGame.daySummary')} tone={summary.healthyRange ? 'success' : 'warning'}>
      <p>{messageText(summary.message, t)}</p>
      <TextLines
        lines={[
          line('netCalories'),
          line('weightChange'),
          line('nextWeight'),
          line('nextFatRate'),
          t('friendGame.safeBurnBand', {
            min: formatNumber(summary.safeBurnMin),
            max: formatNumber(summary.safeBurnMax),
          }),
          line('effectiveBurn'),
          t('friendGame.foodMixSummary', { healthy, limited, unhealthy }),
          t('friendGame.healthyRange', { value: t(summary.healthyRange ? 'common.yes' : 'common.no') }),
        ]}
      />
      <strong>{t('friendGame.scoreContribution', { value: formatNumber(points) })}</strong>
    </SectionCard>
  );
}
