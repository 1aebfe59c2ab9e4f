import { BaseNavigationContainer } from '@react-navigation/core';
import { useEffect, useState } from 'react';
import { usePushKontrol } from '../../device/push/usePushKontrol.ts';
import { useVoiceNotificationSystem } from '../../device/voice/useVoiceNotificationSystem.ts';
import { AppNavigator } from './AppNavigator.tsx';
import { followHistory } from './followHistory.ts';
import { INTRODUCTION } from './GlobalScreen.tsx';
import { NavigationHistoryProvider, navigationRef, useNavigationHistory } from './NavigationHistoryProvider.tsx';

/** Whether the user has been further than the screens that introduce the app. */
function useHasEntered(): boolean {
  const [hasEntered, setHasEntered] = useState(false);
  useEffect(() => navigationRef.addListener('state', () => setHasEntered((before) => before || !isIntroduction())), []);
  return hasEntered;
}

const isIntroduction = () => INTRODUCTION.includes(navigationRef.getCurrentRoute()?.name ?? 'IlkEkran');

export function RootNavigator() {
  usePushKontrol(useHasEntered());
  useVoiceNotificationSystem();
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
