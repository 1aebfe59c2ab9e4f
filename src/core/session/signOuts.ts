import { phone } from '../../phone/index.ts';

const SIGN_OUT_EVENT = 've_sign_out';

let signOuts = 0;

/** Told by the sign-out before it does anything else. */
export function noteSignOut(): void {
  signOuts += 1;
  phone.events.emit(SIGN_OUT_EVENT);
}

export const onSignOut = (listener: () => void) => phone.events.on(SIGN_OUT_EVENT, listener);

/**
 * Taken before a wait and asked after it: whether the same person still uses the app. Nothing that was begun for
 * somebody may be shown or spoken once they have signed out.
 */
export function sameUserSince(): () => boolean {
  const before = signOuts;
  return () => before === signOuts;
}
