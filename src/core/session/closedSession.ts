import { phone } from '../../phone/index.ts';

declare module '../../phone/contract.ts' {
  interface AppEvents {
    ve_session_closed: boolean;
  }
}

/**
 * Names the account whose session a new password has ended. Whoever holds the phone may have found it: until the account
 * signs in again, no screen shows its records. What waits is kept, and medicines and the fall alarm go on.
 */
export const CLOSED_ACCOUNT = 've_session_closed';

let isClosed = false;

export const isSessionClosed = () => isClosed;

export const onSessionClosed = (listener: (closed: boolean) => void) => phone.events.on('ve_session_closed', listener);

/** Call it when the stored session may have changed. An unreadable store changes nothing. */
export async function readSessionClosed(): Promise<boolean> {
  const keys = [CLOSED_ACCOUNT, 'userId', 'user-token'] as const;
  const stored = await phone.store.getMany([...keys]).catch(() => null);
  if (!stored) return isClosed;
  const [account, userId, token] = stored;
  const before = isClosed;
  isClosed = Boolean(account) && account === userId && !token;
  if (isClosed !== before) phone.events.emit('ve_session_closed', isClosed);
  return isClosed;
}
