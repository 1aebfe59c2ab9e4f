let signOuts = 0;

/** Told by the sign-out before it does anything else. */
export const noteSignOut = () => {
  signOuts += 1;
};

/** Whether somebody has signed out since the app was started, which took back all that was planned on this phone. */
export const hasSignedOut = () => signOuts > 0;

/**
 * Taken before a wait and asked after it: whether the same person still uses the app. Nothing that was begun for
 * somebody may be shown or spoken once they have signed out.
 */
export function sameUserSince(): () => boolean {
  const before = signOuts;
  return () => before === signOuts;
}
