import { useEffect, useReducer, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ScreenSource } from '../../core/navigation/lazyScreen.ts';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';

/** Renders a screen at once when its chunk is loaded, else as soon as it is. */
export function LazyScreen<Props extends object>({ source, ...props }: { source: ScreenSource<Props> } & Props) {
  const { t } = useTranslation();
  const [, rerender] = useReducer((n: number) => n + 1, 0);
  const [error, setError] = useState<unknown>(null);
  useEffect(() => {
    if (!source.ready) source.preload().then(rerender, setError);
  }, [source]);
  const Screen = source.ready;
  if (Screen) return <Screen {...(props as unknown as Props)} />;
  if (error) throw error;
  return <LoadingState page label={t('common.loading')} />;
}
