import { BaseNavigationContainer } from '@react-navigation/core';
import { useEffect } from 'react';
import { AppNavigator } from './AppNavigator.tsx';
import { followHistory } from './followHistory.ts';
import { NavigationHistoryProvider, navigationRef, useNavigationHistory } from './NavigationHistoryProvider.tsx';

export function RootNavigator() {
  return (
    <NavigationHistoryProvider>
      <NavigationWithHistory />
    </NavigationHistoryProvider>
  );
}

function NavigationWithHistory() {
  const { syncCurrentRoute } = useNavigationHistory();
  useEffect(() => followHistory(navigationRef), []);
  return (
    <BaseNavigationContainer ref={navigationRef} onReady={syncCurrentRoute} onStateChange={syncCurrentRoute}>
      <AppNavigator />
    </BaseNavigationContainer>
  );
}
