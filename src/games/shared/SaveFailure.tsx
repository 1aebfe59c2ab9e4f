import { mdiContentSaveOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { reveal } from './reveal.ts';

interface SaveFailureProps {
  /** What `useResultSave` returns. */
  of: { hasFailed: boolean; isSaving: boolean; retry: () => unknown };
}

/** Says that a result was not saved and offers to save it again. Renders nothing otherwise. */
export function SaveFailure({ of: { hasFailed, isSaving, retry } }: SaveFailureProps) {
  const { t } = useTranslation();
  if (!hasFailed) return null;
  return (
    <div ref={reveal} style={{ display: 'grid', gap: 'var(--space-2)' }}>
      <StatusLine tone="danger">{t('app.games.saveFailed')}</StatusLine>
      <RaisedButton icon={mdiContentSaveOutline} busy={isSaving} onClick={retry}>
        {t('app.games.saveAgain')}
      </RaisedButton>
    </div>
  );
}
