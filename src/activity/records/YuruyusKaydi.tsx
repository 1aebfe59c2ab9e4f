import { mdiEyeOffOutline, mdiFire, mdiWalk } from '@mdi/js';
import { memo, useDeferredValue, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatDay, formatNumber } from '../../core/i18n/format.ts';
import {
  getAllLocalWalksForUser,
  getWalkHistoryForUser,
  repairWalkHistoryDurationsForUser,
  WALK_HISTORY,
  type WalkHistoryEntry,
} from '../../core/records/activity/walkHistory.ts';
import { logErrors } from '../../shared/async.ts';
import { mean, sum } from '../../shared/numbers.ts';
import { LineChart } from '../../ui/charts/LineChart.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { formatKm } from '../formatKm.ts';

type Walks = { walks: WalkHistoryEntry[] };

const CHART_WALKS = 7;
const FIRST_ROWS = 10;
const AXES = { left: 6, right: 334, top: 24, bottom: 146 };
const INSET = 18;

function useYuruyusKaydi() {
  const [isHidden, setHidden] = useState(false);
  const status = useScreenData({
    read: ({ id }) => getAllLocalWalksForUser(id),
    async refresh({ id }) {
      await logErrors('[Walks] durations not repaired:', repairWalkHistoryDurationsForUser(id));
      await getWalkHistoryForUser(id);
    },
    watch: [WALK_HISTORY],
  });
  const yenile = () => {
    setHidden(false);
    return status.reload();
  };
  return { status, isHidden, kayitlar: isHidden ? [] : status.data, yenile, temizle: () => setHidden(true) };
}

function Totals({ walks }: Walks) {
  const { t } = useTranslation();
  const distances = walks.map((walk) => walk.mesafe || 0);
  const minutes = formatNumber(mean(walks.map((walk) => walk.sure || 0)) ?? 0);
  return (
    <Figures perRow={2}>
      <Figure value={formatKm(sum(distances), 1)} label={t('walkRecordsScreen.totalDistance')} />
      <Figure value={formatKm(mean(distances) ?? 0, 1)} label={t('walkRecordsScreen.averageRoute')} />
      <Figure
        value={formatNumber(sum(walks.map((walk) => walk.adim || 0)))}
        label={t('walkRecordsScreen.totalSteps')}
      />
      <Figure
        value={t('walkRecordsScreen.minuteValue', { value: minutes })}
        label={t('walkRecordsScreen.averageDuration')}
      />
    </Figures>
  );
}

function DistanceChart({ walks }: Walks) {
  const { t } = useTranslation();
  const latest = walks.slice(0, CHART_WALKS).reverse();
  const top = Math.max(1, ...latest.map((walk) => walk.mesafe || 0));
  const points = latest.map(({ mesafe = 0, tarih }, i) => ({
    x: AXES.left + INSET + (AXES.right - AXES.left - 2 * INSET) * (latest.length > 1 ? i / (latest.length - 1) : 0.5),
    y: AXES.bottom - (mesafe / top) * (AXES.bottom - AXES.top),
    text: formatKm(mesafe, 1),
    day: formatDay(tarih),
  }));
  return (
    <LineChart
      width={340}
      height={174}
      axes={AXES}
      points={points}
      ticks={points.map(({ x, day }) => ({ x, text: day }))}
      dotRadius={4.5}
      label={`${t('walkRecordsScreen.chartTitle')}: ${points.map(({ day, text }) => `${day} ${text}`).join(', ')}`}
    />
  );
}

const WalkRow = memo(({ tarih, mesafe, adim, sure, walkMode }: WalkHistoryEntry) => {
  const { t } = useTranslation();
  return (
    <ListRow
      picture={<Icon path={walkMode === 'burn-food' ? mdiFire : mdiWalk} />}
      title={formatDateTime(tarih)}
      line={t('walkRecordsScreen.itemMeta', { steps: formatNumber(adim || 0), minutes: formatNumber(sure || 0) })}
      value={formatKm(mesafe || 0, 2)}
    />
  );
});

function WalkList({ walks }: Walks) {
  // Years of walks: those below the fold follow the first paint.
  const rows = useDeferredValue(walks.length, FIRST_ROWS);
  return (
    <RowList>
      {walks.slice(0, rows).map((walk) => (
        <WalkRow key={walk.id} {...walk} />
      ))}
    </RowList>
  );
}

export default function YuruyusKaydi() {
  const { t } = useTranslation();
  const { status, kayitlar: walks, isHidden, yenile, temizle } = useYuruyusKaydi();
  if (!walks) return <PendingState page of={status} />;
  const hasWalks = walks.length > 0;
  const longest = formatNumber(Math.max(0, ...walks.map((walk) => walk.mesafe || 0)), 2);
  const clear = (
    <RaisedButton small look="soft" tone="light" icon={mdiEyeOffOutline} disabled={!hasWalks} onClick={temizle}>
      {t('walkRecordsScreen.clear')}
    </RaisedButton>
  );
  return (
    <ScreenBody
      eyebrow={t('walkRecordsScreen.eyebrow')}
      title={t('walkRecordsScreen.title')}
      aside={<RefreshButton of={{ isRefreshing: status.isRefreshing && !isHidden, reload: yenile }} />}
      subtitle={t('walkRecordsScreen.subtitle')}
    >
      {isHidden && <StatusLine>{t('app.walk.recordsHidden')}</StatusLine>}
      {!isHidden && <Totals walks={walks} />}
      {!isHidden && (
        <SectionCard
          title={t('walkRecordsScreen.chartTitle')}
          hint={hasWalks && t('walkRecordsScreen.longestWalk', { value: longest })}
        >
          {hasWalks ? (
            <DistanceChart walks={walks} />
          ) : (
            <EmptyState
              picture="🚶"
              title={t('walkRecordsScreen.emptyChartTitle')}
              text={t('walkRecordsScreen.emptyChartText')}
            />
          )}
        </SectionCard>
      )}
      {!isHidden && (
        <SectionCard
          title={t('walkRecordsScreen.allRecords')}
          aside={clear}
          hint={!hasWalks && t('walkRecordsScreen.empty')}
        >
          {hasWalks && <WalkList walks={walks} />}
        </SectionCard>
      )}
    </ScreenBody>
  );
}
