import { type ComponentType, useEffect, useReducer, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { textsReady } from '../../core/i18n/i18n.ts';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';

/** A screen whose code and texts are fetched when it is first opened, or ahead of that by `preload`. */
export interface ScreenSource<Props> {
  preload: () => Promise<void>;
  ready?: ComponentType<Props>;
}

export function lazyScreen<Props>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  texts: () => Promise<unknown> = textsReady,
): ScreenSource<Props> {
  const source: ScreenSource<Props> = {
    async preload() {
      const [module] = await Promise.all([load(), texts()]);
      source.ready = module.default;
    },
  };
  return source;
}

/** Draws a screen at once when its code is there, else as soon as it is. */
export function LazyScreen<Props extends object>({ source, ...props }: { source: ScreenSource<Props> } & Props) {
  const { t } = useTranslation();
  const [, redraw] = useReducer((n: number) => n + 1, 0);
  const [error, setError] = useState<unknown>(null);
  useEffect(() => {
    if (!source.ready) source.preload().then(redraw, setError);
  }, [source]);
  const Screen = source.ready;
  if (Screen) return <Screen {...(props as unknown as Props)} />;
  if (error) throw error;
  return <LoadingState page label={t('common.loading')} />;
}
