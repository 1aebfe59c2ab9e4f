import { mdiRefresh } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from './RaisedButton.tsx';

/** Loads a screen's data again. `of` is what `useScreenData` returns. */
export function RefreshButton({ of }: { of: { isRefreshing: boolean; reload: () => unknown } }) {
  const { t } = useTranslation();
  return (
    <RaisedButton small look="soft" tone="light" icon={mdiRefresh} busy={of.isRefreshing} onClick={of.reload}>
      {t('app.frame.refresh')}
    </RaisedButton>
  );
}
