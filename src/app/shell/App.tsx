import { useEffect } from 'react';
import type { RouteName } from '../../core/navigation/routes.ts';
import { startJobs } from '../../core/session/jobs.ts';
import { LanguageSwitchOverlay } from '../settings/LanguageSwitchOverlay.tsx';
import { RootNavigator } from './RootNavigator.tsx';
import { useHasEntered } from './useHasEntered.ts';

export function App({ firstScreen }: { firstScreen: RouteName }) {
  const hasEntered = useHasEntered(firstScreen);
  useEffect(() => startJobs('start'), []);
  useEffect(() => (hasEntered ? startJobs('entered') : undefined), [hasEntered]);

  return (
    <>
      <RootNavigator firstScreen={firstScreen} />
      <LanguageSwitchOverlay />
    </>
  );
}
