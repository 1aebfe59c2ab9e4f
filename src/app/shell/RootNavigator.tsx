import { BaseNavigationContainer } from '@react-navigation/core';
import { useEffect } from 'react';
import { usePushKontrol } from '../../device/push/usePushKontrol.ts';
import { useVoiceNotificationSystem } from '../../device/voice/useVoiceNotificationSystem.ts';
import { AppNavigator } from './AppNavigator.tsx';
import { followHistory } from './followHistory.ts';
import { NavigationHistoryProvider, navigationRef, useNavigationHistory } from './NavigationHistoryProvider.tsx';
import type { RouteName } from './routeTable.ts';

interface RootNavigatorProps {
  firstScreen: RouteName;
  /** Whether somebody uses the app. */
  hasEntered: boolean;
}

export function RootNavigator({ firstScreen, hasEntered }: RootNavigatorProps) {
  usePushKontrol(hasEntered);
  useVoiceNotificationSystem(hasEntered);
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
