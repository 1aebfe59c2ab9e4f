import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { FriendChallengeLeaderboardRow } from '../../core/records/social/friendChallenges.ts';
import { rankOf } from '../../shared/ranking.ts';
import { RankedList, RankedRow } from '../layout/RankedList.tsx';

const SHOWN = 10;

/** The first rows of the challenge leaderboard, in the order given. */
export function ChallengeRanking({ rows, userId }: { rows: FriendChallengeLeaderboardRow[]; userId: string }) {
  const { t } = useTranslation();
  return (
    <RankedList label={t('challenge.rankingTitle')}>
      {rows.slice(0, SHOWN).map((row) => (
        <RankedRow
          key={row.userId}
          place={rankOf('score', row, rows)}
          name={row.userId === userId ? t('challenge.self') : row.userName}
          line={t('challenge.leaderboardMeta', {
            created: row.createdCount,
            joined: row.joinedCount,
            completed: row.completedCount,
          })}
          value={formatNumber(row.score)}
          isOwn={row.userId === userId}
        />
      ))}
    </RankedList>
  );
}
