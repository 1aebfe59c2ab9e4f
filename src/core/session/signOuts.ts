import { phone } from '../../phone/index.ts';

declare module '../../phone/contract.ts' {
  interface AppEvents {
    ve_sign_out: undefined;
    ve_user_change: undefined;
  }
}

let signOuts = 0;

/** Called when a user leaves, before the sign-out jobs run and the session is removed. */
export function noteSignOut(): void {
  signOuts += 1;
  phone.events.emit('ve_sign_out');
}

export const onSignOut = (listener: () => void) => phone.events.on('ve_sign_out', listener);

/** Called once `getUserInfo` returns the new user, after a sign-in or a sign-out. */
export const noteUserChange = () => phone.events.emit('ve_user_change');

export const onUserChange = (listener: () => void) => phone.events.on('ve_user_change', listener);

/**
 * Call it before an await and the returned function after: true while the same person uses the app. Nothing that was
 * begun for a user may be shown or spoken once they have signed out.
 */
export function sameUserSince(): () => boolean {
  const before = signOuts;
  return () => before === signOuts;
}
