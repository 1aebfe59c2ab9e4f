import { mdiRefresh } from '@mdi/js';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { usePullToRefresh } from '../hooks/usePullToRefresh.ts';
import { RaisedButton } from './RaisedButton.tsx';

/**
 * Loads data again, by a tap or by pulling the page down: the `aside` of the screen or the card that it refreshes.
 * `of` is what `useScreenData` returns.
 */
export function RefreshButton({ of }: { of: { isRefreshing: boolean; reload: () => unknown } }) {
  const { t } = useTranslation();
  const button = useRef<HTMLButtonElement>(null);
  usePullToRefresh(button, () => of.isRefreshing || of.reload());
  return (
    <RaisedButton
      ref={button}
      small
      look="soft"
      tone="light"
      icon={mdiRefresh}
      busy={of.isRefreshing}
      aria-label={t('app.frame.refresh')}
      onClick={of.reload}
    />
  );
}
