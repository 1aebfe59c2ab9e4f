import { BaseNavigationContainer } from '@react-navigation/core';
import { useEffect } from 'react';
import { navigationRef, type RouteName } from '../../core/navigation/routes.ts';
import { AppNavigator } from './AppNavigator.tsx';
import { followHistory } from './followHistory.ts';
import { NavigationHistoryProvider, useNavigationHistory } from './NavigationHistoryProvider.tsx';

export function RootNavigator({ firstScreen }: { firstScreen: RouteName }) {
  return (
    <NavigationHistoryProvider>
      <NavigationWithHistory firstScreen={firstScreen} />
    </NavigationHistoryProvider>
  );
}

function NavigationWithHistory({ firstScreen }: { firstScreen: RouteName }) {
  const { syncCurrentRoute } = useNavigationHistory();
  useEffect(() => followHistory(navigationRef), []);
  return (
    <BaseNavigationContainer ref={navigationRef} onReady={syncCurrentRoute} onStateChange={syncCurrentRoute}>
      <AppNavigator firstScreen={firstScreen} />
    </BaseNavigationContainer>
  );
}
