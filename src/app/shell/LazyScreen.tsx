import { useEffect, useReducer, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ScreenSource } from '../../core/navigation/lazyScreen.ts';
import { type MissingFile, untilFetched } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { MessageView } from '../../ui/layout/PendingState.tsx';
import { loadNewVersion } from './updates.ts';

/** Renders a screen at once when its chunk is loaded, else as soon as it is. */
export function LazyScreen<Props extends object>({ source, ...props }: { source: ScreenSource<Props> } & Props) {
  const { t } = useTranslation();
  const [, rerender] = useReducer((n: number) => n + 1, 0);
  const [error, setError] = useState<unknown>(null);
  const [missing, setMissing] = useState<MissingFile>();
  useEffect(() => {
    if (!source.ready) untilFetched(source.preload, setMissing).then(rerender, setError);
  }, [source]);
  const Screen = source.ready;
  if (Screen) return <Screen {...(props as unknown as Props)} />;
  if (error) throw error;
  if (!missing) return <LoadingState page label={t('common.loading')} />;
  if (!missing.isGone) {
    return (
      <MessageView title={t('app.offline.title')} body={t('app.offline.screen')}>
        <LoadingState label={t('common.loading')} />
      </MessageView>
    );
  }
  return (
    <MessageView title={t('app.update.ready')} body={t('app.update.needed')}>
      <RaisedButton onClick={() => void loadNewVersion()}>{t('app.update.reload')}</RaisedButton>
    </MessageView>
  );
}
