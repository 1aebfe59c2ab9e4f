import { applyLanguage, i18n } from '../../core/i18n/i18n.ts';
import { DEMO_LEFT_BY } from '../../core/session/purge.ts';
import { DEMO_EMAIL, DEMO_LOCAL_STORAGE_USER_ID, startSession, writeSessionKeys } from '../../core/session/session.ts';
import { phone, type StoredKey } from '../../phone/index.ts';
import { isAccountEmail, isAccountId } from '../../shared/demoUser.ts';

interface StoredPerson {
  id: string;
  email: string;
  name: string;
}

/** The account that a stored `user-info` belongs to; null for the demo user and for what cannot be read. */
function readPerson(userInfo: string | null): StoredPerson | null {
  let record: Record<string, unknown> | null;
  try {
    record = JSON.parse(userInfo || 'null');
  } catch {
    return null;
  }
  const text = (value: unknown) => String(value ?? '').trim();
  const person = { id: text(record?.id), email: text(record?.email).toLowerCase(), name: text(record?.name) };
  return record?.demo !== true && isAccountId(person.id) && isAccountEmail(person.email) ? person : null;
}

/** Reads what tells who is here. */
async function readSession() {
  const keys: StoredKey[] = ['user-info', 'user-token', 'userId', 'userEmail'];
  const [userInfo = null, token, userId, userEmail] = await phone.store.getMany(keys);
  const hasSessionKeys = Boolean(token?.trim()) && isAccountId(userId) && isAccountEmail(userEmail);
  return { person: readPerson(userInfo), userId, hasSessionKeys };
}

let isSignedOutAtStart = false;

/** Whether a session is stored with which the app can begin at once. */
export async function isSignedIn(): Promise<boolean> {
  isSignedOutAtStart = phone.store.isNew?.() ?? false;
  if (isSignedOutAtStart) return false;
  const { person, userId, hasSessionKeys } = await readSession();
  isSignedOutAtStart = !person && !hasSessionKeys;
  return hasSessionKeys && person?.id === userId;
}

/** What the start of the app has found out; it holds for the first opening of the first screen alone. */
export function takeSignedOutAtStart(): boolean {
  const isKnown = isSignedOutAtStart;
  isSignedOutAtStart = false;
  return isKnown;
}

/** Sends somebody who is signed in straight on; everybody else stays on the first screen. */
export async function forwardSignedInUser(openHome: () => void): Promise<void> {
  const session = await readSession().catch(() => null);
  if (!session?.person && !session?.hasSessionKeys) return;
  const { person } = session;

  if (person) {
    await writeSessionKeys([
      ['userId', person.id],
      ['userEmail', person.email],
      ['userName', person.name],
    ]).catch(() => {});
  }
  openHome();
}

async function prepareHome(): Promise<void> {
  const { openWith, readHomeDay } = await import('../../home/homeOpening.ts');
  openWith(await readHomeDay());
}

/** Enters the app as the demo user. Rejects, with the screen left as it is, when the phone cannot store it. */
export async function startDemoSession(openHome: () => void): Promise<void> {
  const [chosenByHand, appLang] = await phone.store.getMany(['manualLanguageSelection', 'appLang']);
  const language = (chosenByHand === 'true' && appLang) || 'en';
  const applied = applyLanguage(language);
  if (i18n.language !== language) await applied;
  const name = i18n.getFixedT(language)('profileScreen.demoUser');
  const demoUser = { id: DEMO_LOCAL_STORAGE_USER_ID, name, email: DEMO_EMAIL, kilo: 70, boy: 170, demo: true };
  await Promise.all([applied, startSession(demoUser)]);
  await phone.store.remove(DEMO_LEFT_BY).catch(() => {});
  await prepareHome().catch(() => {}); // the screen then reads its day itself
  openHome();
}
