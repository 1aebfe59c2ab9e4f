import { CorporateAccessProvider } from '../../core/session/CorporateAccessProvider.tsx';
import { GlobalScreen } from './GlobalScreen.tsx';
import { type RouteEntry, type RouteName, routeTable } from './routeTable.ts';
import { createStack } from './stack.tsx';

const Stack = createStack();
const routes: [name: string, entry: RouteEntry][] = Object.entries(routeTable);

/** The app's one stack of screens, each drawn in the same frame. */
export const AppNavigator = ({ firstScreen }: { firstScreen: RouteName }) => (
  <CorporateAccessProvider>
    <Stack.Navigator initialRouteName={firstScreen}>
      {routes.map(([name, entry]) => (
        <Stack.Screen key={name} name={name}>
          {({ navigation, route }) => (
            <GlobalScreen {...entry} routeName={name} navigation={navigation} route={route} />
          )}
        </Stack.Screen>
      ))}
    </Stack.Navigator>
  </CorporateAccessProvider>
);
