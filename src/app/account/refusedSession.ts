import { SESSION_REFUSED_EVENT } from '../../core/clients/request.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { navigationRef, resetTo } from '../../core/navigation/routes.ts';
import { isSessionClosed, onSessionClosed } from '../../core/session/closedSession.ts';
import { keepForDemo, TAKE_OVER } from '../../core/session/purge.ts';
import { dropUserToken, isSignedOutByServer } from '../../core/session/session.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { isSignInReturning } from './signInLink.ts';

/** Stands until the user has read it: the app may be closed just then, and nothing would be sent from then on. */
const UNREAD = 've_session_ended';
/** The id of an account that the backend has deleted, until nothing on this phone is stored under it. */
const DELETED = 've_account_deleted';

/**
 * The backend has ended the session, because the password was changed on another phone or nobody used this one for long.
 * Everything stays here and goes on waiting to be sent; the user is told, at each start too, until they sign in again.
 * Only if the backend says that the account was deleted does the user get the choice to clear its records. Those that are
 * kept become the demo user's when their owner leaves. After a new password nothing of it is shown until they sign in.
 */
export function watchRefusedSession(): Subscription {
  void tellAtStart().catch(() => {});
  const changes = onUserChange(() => void logErrors('[Account] records not cleared:', clearDeleted()));
  const refusals = phone.events.on(SESSION_REFUSED_EVENT, async ({ token, reason }) => {
    if (!(await dropUserToken(token, reason === 'new_password')) || isSessionClosed()) return;
    const userId = await phone.store.get('userId').catch(() => null);
    if (reason === 'account_deleted' && userId) {
      await phone.store.set(DELETED, userId).catch(() => {});
      return offerToClear(userId);
    }
    await phone.store.set(UNREAD, 'true').catch(() => {});
    await tellToSignIn();
  });
  const closing = onSessionClosed((isClosed) => isClosed && void logErrors('[Account] not closed:', closePhone()));
  return {
    remove() {
      for (const one of [changes, refusals, closing]) one.remove();
    },
  };
}

/** In each tab. `GlobalScreen` keeps the screens closed; this takes away what is open, typed or about to be spoken. */
async function closePhone(): Promise<void> {
  phone.dialogs.closeAll?.();
  resetTo('Login');
  void tellToSignIn();
  await (await import('../../device/userChange.ts')).hushDevice();
}

async function tellAtStart(): Promise<void> {
  const [[unread, deletedId, userId], isSignedOut, isReturning] = await Promise.all([
    phone.store.getMany([UNREAD, DELETED, 'userId']),
    isSignedOutByServer(),
    isSignInReturning(),
  ]);
  if (deletedId) {
    if (deletedId !== userId) await clearDeleted();
    else if (isSignedOut) return offerToClear(deletedId);
    else await phone.store.remove(DELETED); // it has signed in: the server has it again, perhaps from a backup
  }
  // Also whoever has read it and not signed in: nothing of theirs is sent. But not in the middle of a web sign-in.
  if ((unread || isSignedOut) && !isReturning) await tellToSignIn();
}

async function tellToSignIn(): Promise<void> {
  const isClosed = isSessionClosed();
  const email = (!isClosed && (await phone.store.get('userEmail').catch(() => null))) || undefined;
  if (navigationRef.isReady()) navigationRef.navigate('Login', { email });
  const planned = await logErrors('[Account] alarms not read:', phone.MedicationVoiceAlarm?.plannedAlarms?.());
  const body = [
    `app.session.${isClosed ? 'closedBody' : 'endedBody'}`,
    ...(planned?.medicines ? ['app.session.medicinesSilent'] : []),
  ];
  await phone.dialogs.alert(i18n.t('app.session.endedTitle'), body.map((key) => i18n.t(key)).join('\n\n'));
  await phone.store.remove(UNREAD).catch(() => {});
}

/** Once the account is signed out, nobody could ever open what is still stored under its id. */
async function clearDeleted(): Promise<void> {
  const [deletedId, userId] = await phone.store.getMany([DELETED, 'userId']);
  if (!deletedId || deletedId === userId) return;
  const { clearRecordsOf } = await import('../../core/session/clearRecords.ts');
  await clearRecordsOf(deletedId);
  await phone.store.remove(DELETED);
}

async function offerToClear(userId: string): Promise<void> {
  await keepForDemo(userId).catch(() => {}); // until the user says otherwise
  const clear = async () => {
    if ((await phone.store.get('userId')) !== userId) return; // another tab has gone on
    await phone.store.remove(TAKE_OVER);
    await (await import('../../core/session/endSession.ts')).signOut();
  };
  const { t } = i18n;
  return phone.dialogs.alert(t('app.session.deletedTitle'), t('app.session.deletedBody'), [
    { text: t('app.session.keepRecords'), style: 'cancel' },
    {
      text: t('app.session.clearRecords'),
      style: 'destructive',
      onPress: () => void logErrors('[Account] records not cleared:', clear()),
    },
  ]);
}
