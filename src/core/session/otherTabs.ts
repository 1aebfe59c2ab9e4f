import { phone, type Subscription } from '../../phone/index.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { navigationRef, resetTo } from '../navigation/routes.ts';
import { onSessionClosed, readSessionClosed } from './closedSession.ts';
import { takesOver } from './purge.ts';
import { getCurrentUser, getUserToken } from './session.ts';
import { noteSignOut, noteUserChange, onUserChange } from './signOuts.ts';

/**
 * All tabs share one session. When the user changes in one, the others stop what runs for the former user and begin
 * anew, as at a start of the app.
 */
export function followOtherTabs(): Subscription {
  const readId = async () => (await getCurrentUser()).id;
  let known = readId();
  const changes = onUserChange(() => {
    known = readId();
    phone.otherTabs?.tell();
  });
  const closing = onSessionClosed((isClosed) => isClosed && phone.otherTabs?.tell()); // the new user tells of the opening
  // A page that was frozen has missed what it was told.
  const returns = phone.appState.onChange((state) => state === 'active' && void readSessionClosed());
  const told = phone.otherTabs?.onTold(async () => {
    await readSessionClosed();
    const [before, now] = await Promise.all([known, readId()]);
    if (before === now) {
      // The same user has signed in again, and need not do so here too.
      const isAsked = isAccountId(now) && navigationRef.getCurrentRoute()?.name === 'Login';
      if (isAsked && (await getUserToken())) resetTo('AnaSayfaCanliEntegre');
      return;
    }
    if (!(await takesOver(before, now))) noteSignOut(); // a new account goes on with what runs in the demo
    resetTo(isAccountId(now) ? 'AnaSayfaCanliEntegre' : 'IlkEkran');
    noteUserChange();
  });
  return {
    remove() {
      for (const one of [changes, closing, returns, told]) one?.remove();
    },
  };
}
