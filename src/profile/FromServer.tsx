import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../ui/forms/RaisedButton.tsx';
import { EmptyState } from '../ui/layout/EmptyState.tsx';
import { LoadingState } from '../ui/layout/LoadingState.tsx';

interface FromServerProps {
  /** What `useScreenData` returns. */
  of: { isRefreshing: boolean; reload: () => unknown };
  hasFailed: boolean;
}

/** In place of what only the server has: a spinner, or the failure with a retry. */
export function FromServer({ of, hasFailed }: FromServerProps) {
  const { t } = useTranslation();
  if (of.isRefreshing || !hasFailed) return <LoadingState label={t('common.loading')} />;
  return (
    <EmptyState
      text={t('app.social.unreachable')}
      action={<RaisedButton onClick={of.reload}>{t('app.error.retry')}</RaisedButton>}
    />
  );
}
