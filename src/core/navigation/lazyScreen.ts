import type { ComponentType } from 'react';
import { fetchTexts } from '../i18n/i18n.ts';

/** A screen whose code and texts are fetched when it is first opened, or ahead of that by `preload`. */
export interface ScreenSource<Props> {
  preload: () => Promise<void>;
  ready?: ComponentType<Props>;
}

export function lazyScreen<Props>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  texts: () => Promise<unknown> = fetchTexts,
): ScreenSource<Props> {
  const source: ScreenSource<Props> = {
    async preload() {
      const [module] = await Promise.all([load(), texts()]);
      source.ready = module.default;
    },
  };
  return source;
}
