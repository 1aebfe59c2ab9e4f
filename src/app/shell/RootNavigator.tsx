import { BaseNavigationContainer } from '@react-navigation/core';
import { useEffect, useState } from 'react';
import { usePushKontrol } from '../../device/push/usePushKontrol.ts';
import { useVoiceNotificationSystem } from '../../device/voice/useVoiceNotificationSystem.ts';
import { AppNavigator } from './AppNavigator.tsx';
import { followHistory } from './followHistory.ts';
import { NavigationHistoryProvider, navigationRef, useNavigationHistory } from './NavigationHistoryProvider.tsx';

/** Whether the home screen has been opened: before that nobody uses the app, not even to try it. */
export const isEntered = () =>
  navigationRef.getRootState()?.routes.some(({ name }) => name === 'AnaSayfaCanliEntegre') ?? false;

function useHasEntered(): boolean {
  const [hasEntered, setHasEntered] = useState(false);
  useEffect(() => navigationRef.addListener('state', () => setHasEntered((before) => before || isEntered())), []);
  return hasEntered;
}

export function RootNavigator() {
  const hasEntered = useHasEntered();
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
