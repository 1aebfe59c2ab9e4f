import type { RouteName } from '../../core/navigation/routes.ts';
import { CorporateAccessProvider } from '../../core/session/CorporateAccessProvider.tsx';
import { GlobalScreen } from './GlobalScreen.tsx';
import { routeTable } from './routeTable.ts';
import { createStack } from './stack.tsx';

const Stack = createStack();
const routes = Object.entries(routeTable);

/** The app's one stack of screens, each rendered in the same frame. */
export const AppNavigator = ({ firstScreen }: { firstScreen: RouteName }) => (
  <CorporateAccessProvider>
    <Stack.Navigator initialRouteName={firstScreen}>
      {routes.map(([name, entry]) => (
        <Stack.Screen key={name} name={name}>
          {({ route }) => <GlobalScreen {...entry} routeName={name} route={route} />}
        </Stack.Screen>
      ))}
    </Stack.Navigator>
  </CorporateAccessProvider>
);
