import { useSyncExternalStore } from 'react';
import { isSessionClosed, onSessionClosed } from './closedSession.ts';

function subscribe(listener: () => void) {
  const changes = onSessionClosed(listener);
  return () => changes.remove();
}

/** Whether a new password has closed the phone to whoever holds it. */
export const useSessionClosed = () => useSyncExternalStore(subscribe, isSessionClosed);
