import { SESSION_REFUSED_EVENT } from '../../core/clients/request.ts';
import { dropUserToken } from '../../core/session/session.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { i18n } from '../i18n/i18n.ts';
import { navigationRef } from '../shell/NavigationHistoryProvider.tsx';

/**
 * The backend has ended the session, because the password was changed on another phone or nobody used this one for long.
 * Everything stays here and goes on waiting to be sent; the user is told once and can sign in again.
 */
export const watchRefusedSession = (): Subscription =>
  phone.events.on<string>(SESSION_REFUSED_EVENT, async (token) => {
    if (!(await dropUserToken(token))) return;
    void phone.dialogs.alert(i18n.t('app.session.endedTitle'), i18n.t('app.session.endedBody'));
    if (navigationRef.isReady()) navigationRef.navigate('Login');
  });
