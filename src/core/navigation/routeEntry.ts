import type { ComponentType } from 'react';
import { lazyScreen, type ScreenSource } from './lazyScreen.ts';
import type { Destination, RouteName, RouteParams } from './routes.ts';

// biome-ignore lint/suspicious/noExplicitAny: each screen names its own route in `ScreenProps`
export type AnyScreenProps = { route: any };

export interface RouteEntry {
  component: ScreenSource<AnyScreenProps>;
  /** What the Next button opens when the history cannot go forward, given the screen's own parameters. */
  next?: (ownParams?: object) => Destination;
  /** What the Home button opens; the home screen by default. */
  homeRoute?: RouteName;
}

/** With 'same', the next screen gets the parameters of this one: the document or product that both are about. */
export const route = <Next extends RouteName>(
  component: RouteEntry['component'],
  nextRoute?: Next,
  nextParams?: RouteParams[Next] | 'same',
): RouteEntry => ({
  component,
  next:
    nextRoute &&
    ((ownParams) => ({ route: nextRoute, params: nextParams === 'same' ? ownParams : nextParams }) as Destination),
});

/** A screen in a chunk of its own: `screen(() => import('./Pedometre.tsx'))`. */
export const screen = (load: () => Promise<{ default: ComponentType<AnyScreenProps> }>) =>
  lazyScreen<AnyScreenProps>(load);
