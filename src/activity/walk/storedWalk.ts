import { ACTIVE_WALK_KEY, PAUSED_WALK_KEY } from '../../core/records/activity/keys.ts';
import { soleTab } from '../../core/session/soleTab.ts';
import { readOptionalJSON } from '../../core/store/json.ts';
import { getWalkSessionState, type WalkPoint, type WalkSessionState } from '../../core/walk/walkSession.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { sessionOwner } from '../../shared/demoUser.ts';
import { getWalkDetails, noteStoredText, updateWalkDetails, type WalkDetails } from './walkDetails.ts';

type StoredWalk = WalkSessionState &
  Pick<WalkDetails, 'goal' | 'lastActiveAt' | 'wasInterrupted' | 'plannedRoute' | 'unsavedEnd'>;

/** The tab that tracks or completes the walk. The others show it as it is stored. */
export const walkTab = soleTab('walk');

/** A stored track only has to give the walk's first and last point and a map link; the distance is stored by itself. */
const MAX_STORED_POINTS = 100;

/** Evenly spaced points with both ends. After hours, writing the whole track at each position takes several frames. */
function thinned(track: WalkPoint[]): WalkPoint[] {
  if (track.length <= MAX_STORED_POINTS) return track;
  const step = (track.length - 1) / (MAX_STORED_POINTS - 1);
  return Array.from({ length: MAX_STORED_POINTS }, (_, i) => track[Math.round(i * step)] as WalkPoint);
}

function serialise(): string {
  const walk = getWalkSessionState();
  const { goal, lastActiveAt, wasInterrupted, plannedRoute, unsavedEnd } = getWalkDetails();
  return JSON.stringify({
    ...walk,
    routePoints: thinned(walk.routePoints),
    goal,
    lastActiveAt,
    wasInterrupted,
    plannedRoute,
    unsavedEnd,
  });
}

/**
 * Writes the open walk. Resolves with false when that fails: the walk goes on in memory. After a sign-out in another tab
 * the keys are the next user's, and what was written before waits for the walk's owner.
 */
export async function storeWalk(): Promise<boolean> {
  const { startedAt, tracking } = getWalkSessionState();
  if (!startedAt || getWalkDetails().isElsewhere) return true;
  const { userId } = getWalkDetails();
  const text = serialise();
  const keys = tracking ? [ACTIVE_WALK_KEY] : [ACTIVE_WALK_KEY, PAUSED_WALK_KEY];
  const isOwn = (current: string | null) => sessionOwner(current) === userId;
  const stored = phone.store
    .change(['userId', ...keys], ([current = null]) => (isOwn(current) ? keys.map((key) => [key, text]) : []))
    .then(() => true);
  if (!(await logErrors('[Walk] not stored:', stored))) return false;
  noteStoredText(text);
  return true;
}

/** Stores the paused walk, and leaves it to whichever tab goes on with it. One that is not stored stays with this tab. */
export async function putWalkDown(): Promise<void> {
  const isStored = await storeWalk();
  if (isStored && !getWalkSessionState().tracking) walkTab.end(); // it may have been resumed meanwhile
}

export async function removeStoredWalk(): Promise<void> {
  noteStoredText(null);
  await logErrors('[Walk] stored copy not removed:', phone.store.removeMany([ACTIVE_WALK_KEY, PAUSED_WALK_KEY]));
}

const isWalk = (record: Partial<StoredWalk> | null): record is StoredWalk =>
  typeof record?.startedAt === 'string' &&
  [record.routePoints, record.earnedBadges].every(Array.isArray) &&
  [record.mesafe, record.adimSayisi, record.lastActiveAt, record.goal?.kilo].every(Number.isFinite);

/** Whether another tab has changed it since this page has last read or written it. */
export async function hasStoredWalkChanged(): Promise<boolean> {
  const [text = null, userId] = await phone.store.getMany([ACTIVE_WALK_KEY, 'userId']);
  const isChanged = text !== getWalkDetails().storedText;
  noteStoredText(text);
  updateWalkDetails({ userId: sessionOwner(userId) });
  return isChanged;
}

/** The active copy is never the older one; the paused copy serves when it is damaged. */
export async function readStoredWalkSession(): Promise<StoredWalk | undefined> {
  const keys = [ACTIVE_WALK_KEY, PAUSED_WALK_KEY];
  return (await Promise.all(keys.map((key) => readOptionalJSON<Partial<StoredWalk>>(key)))).find(isWalk);
}
