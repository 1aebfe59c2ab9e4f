import { useEffect, useState } from 'react';
import { navigationRef, type RouteName } from '../../core/navigation/routes.ts';
import { onSignOut } from '../../core/session/signOuts.ts';

/**
 * Whether somebody uses the app: from the home screen on, reached by a sign-in or the demo, to the sign-out. On a closed
 * phone too, which begins with the login: medicines ring, and what waits is sent later.
 */
export function useHasEntered(firstScreen: RouteName): boolean {
  const [hasEntered, setHasEntered] = useState(firstScreen !== 'IlkEkran');
  useEffect(() => {
    const stopFollowing = navigationRef.addListener('state', () => {
      if (navigationRef.getCurrentRoute()?.name === 'AnaSayfaCanliEntegre') setHasEntered(true);
    });
    const signOuts = onSignOut(() => setHasEntered(false));
    return () => {
      stopFollowing();
      signOuts.remove();
    };
  }, []);
  return hasEntered;
}
