import { BaseNavigationContainer } from '@react-navigation/core';
import { useEffect } from 'react';
import { usePushKontrol } from '../../device/push/usePushKontrol.ts';
import { useVoiceNotificationSystem } from '../../device/voice/useVoiceNotificationSystem.ts';
import { AppNavigator } from './AppNavigator.tsx';
import { followHistory } from './followHistory.ts';
import { NavigationHistoryProvider, navigationRef, useNavigationHistory } from './NavigationHistoryProvider.tsx';

/** `hasEntered`: whether somebody uses the app. */
export function RootNavigator({ hasEntered }: { hasEntered: boolean }) {
  usePushKontrol(hasEntered);
  useVoiceNotificationSystem(hasEntered);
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
