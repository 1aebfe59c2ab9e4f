import { useTranslation } from 'react-i18next';
import { formatDate, formatNumber, joined } from '../../core/i18n/format.ts';
import type { WaterRaceDayState } from '../../core/records/habits/waterRace.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { GLASS_ML } from '../water/waterRules.ts';
import { hasResult, rankPlayers, rewardAt, TANK_GLASSES } from './raceRules.ts';
import type { WaterRace } from './useWaterRace.ts';

/** The user and their friends, with the points that the first five earn at the end of the day. */
export function RankingCard({ status, day }: { status: WaterRace['status']; day: WaterRaceDayState }) {
  const { t } = useTranslation();
  const friends = status.remote;
  const hasAccount = isAccountId(day.userId);
  const players = rankPlayers([{ ...day, name: t('app.race.you') }, ...(friends ?? [])]);
  const isComplete = !hasAccount || Boolean(friends);
  return (
    <SectionCard
      title={t('app.race.ranking')}
      aside={hasAccount && <RefreshButton of={status} />}
      hint={`${formatDate(day.dayKey)} · ${t('app.race.rankingHint')}`}
    >
      {players.some(hasResult) ? (
        <RankedList label={t('app.race.ranking')}>
          {players.map((player, index) => {
            const { userId, name, totalGlasses, bestMinuteGlasses } = player;
            const points = isComplete ? rewardAt(index, player) : 0;
            return (
              <RankedRow
                key={userId}
                place={hasResult(player) ? index + 1 : undefined}
                name={name || t('app.race.member')}
                isOwn={userId === day.userId}
                line={
                  <>
                    {t('app.race.bestLine', { value: formatNumber(bestMinuteGlasses) })}
                    <br />
                    {t('app.race.total', {
                      glasses: formatNumber(totalGlasses),
                      ml: formatNumber(totalGlasses * GLASS_ML),
                    })}
                  </>
                }
                value={points > 0 ? <Badge tone="success">{joined(`+${formatNumber(points)}`)}</Badge> : undefined}
                share={totalGlasses / TANK_GLASSES}
              />
            );
          })}
        </RankedList>
      ) : (
        <EmptyState picture="💧" text={t('app.race.empty')} />
      )}
      {hasAccount && friends === null && <StatusLine tone="warning">{t('app.race.noLeaderboard')}</StatusLine>}
    </SectionCard>
  );
}
