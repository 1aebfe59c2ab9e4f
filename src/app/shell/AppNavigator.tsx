import { useEffect } from 'react';
import { GlobalScreen } from './GlobalScreen.tsx';
import { navigationRef } from './NavigationHistoryProvider.tsx';
import { type RouteEntry, routeTable } from './routeTable.ts';
import { createStack } from './stack.tsx';
import { useKurumsalErisim } from './useKurumsalErisim.ts';

const Stack = createStack();
const routes: [name: string, entry: RouteEntry][] = Object.entries(routeTable);

/** The app's one stack of screens, each drawn in the same frame. */
export function AppNavigator() {
  const { access, loading, refresh } = useKurumsalErisim();

  // Whoever is signed in when a route opens decides whether the employer screens open.
  useEffect(() => navigationRef.addListener('state', () => void refresh({ silent: true })), [refresh]);

  return (
    <Stack.Navigator initialRouteName="IlkEkran">
      {routes.map(([name, entry]) => (
        <Stack.Screen key={name} name={name}>
          {({ navigation, route }) => (
            <GlobalScreen
              {...entry}
              routeName={name}
              navigation={navigation}
              route={route}
              access={access}
              corporateLoading={loading}
            />
          )}
        </Stack.Screen>
      ))}
    </Stack.Navigator>
  );
}
