import { i18n } from '../../core/i18n/i18n.ts';
import { getMedicineNames } from '../../core/records/meddocs/documents.ts';
import { leaveUser } from '../../core/session/endSession.ts';
import { DEMO_LEFT_BY, keepForDemo, takesOver } from '../../core/session/purge.ts';
import {
  DEMO_LOCAL_STORAGE_USER_ID as DEMO,
  getUserInfo,
  startSession,
  type UserInfo,
} from '../../core/session/session.ts';
import { readJSON, updateJSON } from '../../core/store/json.ts';
import { ask } from '../../phone/ask.ts';
import { whatStops } from '../../profile/signOutQuestion.ts';
import { logErrors } from '../../shared/async.ts';
import { isDemoId } from '../../shared/demoUser.ts';

interface Newcomer {
  id: string;
  email: string;
  /** The backend has no record of the account. */
  isNew: boolean;
}

interface Handover {
  /** Who was here until now. */
  before: UserInfo;
  /** What the demo user has becomes the account's. */
  takesDemo: boolean;
  /** Something was entered in the demo that an account with records of its own does not take along. */
  isDemoLeft: boolean;
}

const records = () => import('../../core/session/accountChange.ts');

/**
 * Asks before an account takes the phone over from somebody else: only a person knows whose the demo's entries are. Asks
 * nothing where nothing was entered and nothing stops. Returns whether they are the account's own; undefined when the
 * sign-in is called off.
 */
async function askWhose({ id }: UserInfo, isNew: boolean): Promise<boolean | undefined> {
  const { t } = i18n;
  const { hasEnteredRecords } = await records();
  // Those of a deleted account are kept in the demo when their owner leaves.
  const owners = (await takesOver(id, DEMO)) ? [DEMO, id] : [DEMO];
  const isEntered = isNew && (await Promise.all(owners.map(hasEnteredRecords))).includes(true);
  // What runs in the demo goes on for whoever takes it along.
  const goesOn = isNew && isDemoId(id);
  const stops = await whatStops(goesOn ? 'app.signIn.stopsIfNot' : 'app.signIn.stops');
  if (!isEntered && !stops) return isNew;
  const cancel = { text: t('common.cancel'), style: 'cancel' } as const;
  if (!isEntered && !goesOn) {
    return ask(t('auth.login'), stops, [cancel, { text: t('auth.login'), style: 'destructive', value: isNew }]);
  }

  const names = (await Promise.all(owners.map(getMedicineNames))).flat().join(', ');
  const medicines = names && t('app.signIn.medicines', { names });
  const question = [t('app.signIn.whoseBody'), medicines, stops].filter(Boolean).join('\n\n');
  return ask(t('app.signIn.whoseTitle'), question, [
    cancel,
    { text: t('app.signIn.notMine'), value: false },
    { text: t('app.signIn.mine'), value: true },
  ]);
}

/**
 * Makes room on the phone for an account that signs in, after the question above. Null when the sign-in is called off:
 * nothing has changed then.
 */
export async function handOverPhone({ id, email, isNew: isNewThere }: Newcomer): Promise<Handover | null> {
  const { accountBefore, hasEnteredRecords, hasUnsentRecords } = await records();
  const hasLeftDemo = (await readJSON<string[]>(DEMO_LEFT_BY, [])).includes(id);
  // Only the backend knows whether it has records of the account, but for those that this phone alone has.
  const isNew = isNewThere && !hasLeftDemo && !(await hasUnsentRecords(id));
  const deletedId = await accountBefore(id, email);
  let before = await getUserInfo();
  const isSamePerson = before.id === id || (isNew && before.id === deletedId);
  const takesDemo = isSamePerson ? isNew : await askWhose(before, isNew);
  if (takesDemo === undefined) return null;
  const isDemoLeft = !isNew && !isSamePerson && !hasLeftDemo && (await hasEnteredRecords(DEMO));
  if (!takesDemo && !isSamePerson && !hasLeftDemo) await updateJSON<string[]>(DEMO_LEFT_BY, [], (ids) => [...ids, id]);
  if (deletedId) {
    await startSession({ id: deletedId, email, name: email }); // it may have signed out
    await keepForDemo(deletedId);
    before = await getUserInfo();
  }
  // Whoever says "mine" goes on with what runs in the demo. Anybody else's walk or night is not this account's.
  if (before.id !== id && !(takesDemo && isDemoId(before.id))) {
    await leaveUser(before.id, deletedId !== undefined);
    await getUserInfo(); // the demo user's: what a deleted account has left here is now the demo's
    if (deletedId) {
      const { clearRecordsOf } = await import('../../core/session/clearRecords.ts');
      await logErrors('[Account] records not cleared:', clearRecordsOf(deletedId)); // those that its owner did not keep
    }
  }
  return { before, takesDemo, isDemoLeft };
}
