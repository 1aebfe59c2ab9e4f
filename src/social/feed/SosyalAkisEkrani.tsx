import { useTranslation } from 'react-i18next';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { ServerFailureLine } from '../../ui/layout/FromServer.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { FeedCard } from './FeedCard.tsx';
import { fetchFeed } from './feedService.ts';

/** What the user and the friends did today. Nothing of it is stored on the phone. */
export default function SosyalAkisEkrani() {
  const { t } = useTranslation();
  const status = useScreenData({ read: async (user) => user, refresh: ({ id }) => fetchFeed(id) });
  const { data: user, remote: entries, refreshError } = status;
  if (!user) return <PendingState page of={status} />;
  const cards = entries?.map((entry) => <FeedCard key={entry.id} entry={entry} user={user} />);

  return (
    <ScreenBody title={t('socialFeed.title')} subtitle={t('socialFeed.subtitle')} aside={<RefreshButton of={status} />}>
      {refreshError !== undefined && <ServerFailureLine />}
      {!cards && refreshError === undefined && <LoadingState label={t('common.loading')} />}
      {cards?.length === 0 && (
        <SectionCard>
          <EmptyState picture="💬" text={t('socialFeed.empty')} />
        </SectionCard>
      )}
      {cards}
    </ScreenBody>
  );
}
