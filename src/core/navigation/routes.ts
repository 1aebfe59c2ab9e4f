import {
  createNavigationContainerRef,
  type NavigationProp,
  type StackActionHelpers,
  StackActions,
  useNavigation,
} from '@react-navigation/core';

/** Every route with its parameters. Each room adds its own in its `routes.ts`, with `declare module`. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface RouteParams {}

export type RouteName = keyof RouteParams;
type ParamList = { [Name in RouteName]: RouteParams[Name] };

/** A route with fitting parameters, for tables of cards and links. */
export type Destination = { [Name in RouteName]: { route: Name; params?: RouteParams[Name] } }[RouteName];

/** What a screen is given. Any route can be opened without parameters. */
export interface ScreenProps<Name extends RouteName> {
  route: { params?: RouteParams[Name] };
}

export type AppNavigation = Omit<NavigationProp<ParamList>, 'dispatch'> & StackActionHelpers<ParamList>;

/** The navigation of the screen, typed: `navigate`, `replace`, `goBack` and the rest. */
export const useAppNavigation = () => useNavigation() as unknown as AppNavigation;

/** The navigation for code outside the screens. */
export const navigationRef = createNavigationContainerRef<ParamList>();

export const navigateTo = (navigation: Pick<AppNavigation, 'navigate'>, { route, params }: Destination) =>
  (navigation.navigate as (route: string, params?: object) => void)(route, params);

/** Opens the route on top, unless it is there. Unlike `navigate` it closes no screen, so none can refuse it. */
export function pushRoute<Name extends RouteName>(name: Name, params?: RouteParams[Name]): void {
  if (!navigationRef.isReady() || navigationRef.getCurrentRoute()?.name === name) return;
  navigationRef.dispatch(StackActions.push(name, params));
}

/** Leaves this route alone in the stack, with no way back or forward. */
export function resetTo(name: RouteName): void {
  if (navigationRef.isReady()) navigationRef.reset({ index: 0, routes: [{ name }] });
}
