import { SESSION_REFUSED_EVENT } from '../../core/clients/request.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { navigationRef } from '../../core/navigation/routes.ts';
import { dropUserToken, isSignedOutByServer } from '../../core/session/session.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { isSignInReturning } from './signInLink.ts';

/** Stands until the user has read it: the app may be closed just then, and nothing would be sent from then on. */
const UNREAD = 've_session_ended';

/**
 * The backend has ended the session, because the password was changed on another phone or nobody used this one for long.
 * Everything stays here and goes on waiting to be sent; the user is told, at each start too, until they sign in again.
 */
export function watchRefusedSession(): Subscription {
  void Promise.all([phone.store.get(UNREAD), isSignedOutByServer(), isSignInReturning()]).then(
    ([unread, isSignedOut, isReturning]) => {
      // Also whoever has read it and not signed in: nothing of theirs is sent. But not in the middle of a web sign-in.
      if ((unread || isSignedOut) && !isReturning) return tell();
    },
    () => {},
  );
  return phone.events.on(SESSION_REFUSED_EVENT, async (token) => {
    if (!(await dropUserToken(token))) return;
    await phone.store.set(UNREAD, 'true').catch(() => {});
    await tell();
  });
}

async function tell(): Promise<void> {
  if (navigationRef.isReady()) navigationRef.navigate('Login');
  await phone.dialogs.alert(i18n.t('app.session.endedTitle'), i18n.t('app.session.endedBody'));
  await phone.store.remove(UNREAD).catch(() => {});
}
