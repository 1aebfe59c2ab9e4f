import { ACTIVE_WALK_KEY, PAUSED_WALK_KEY } from '../../core/records/activity/keys.ts';
import { readOptionalJSON } from '../../core/store/json.ts';
import { getWalkSessionState, type WalkPoint, type WalkSessionState } from '../../core/walk/walkSession.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { getWalkDetails, type WalkDetails } from './walkDetails.ts';

type StoredWalk = WalkSessionState &
  Pick<WalkDetails, 'goal' | 'lastActiveAt' | 'wasInterrupted' | 'plannedRoute' | 'unsavedEnd'>;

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

/** Writes the open walk. Never rejects: the walk goes on in memory. */
export async function storeWalk(): Promise<void> {
  const { startedAt, tracking } = getWalkSessionState();
  if (!startedAt) return;
  const text = serialise();
  const keys = tracking ? [ACTIVE_WALK_KEY] : [ACTIVE_WALK_KEY, PAUSED_WALK_KEY];
  await logErrors('[Walk] not stored:', phone.store.setMany(keys.map((key) => [key, text])));
}

export const removeStoredWalk = () =>
  logErrors('[Walk] stored copy not removed:', phone.store.removeMany([ACTIVE_WALK_KEY, PAUSED_WALK_KEY]));

const isWalk = (record: Partial<StoredWalk> | null): record is StoredWalk =>
  typeof record?.startedAt === 'string' &&
  [record.routePoints, record.earnedBadges].every(Array.isArray) &&
  [record.mesafe, record.adimSayisi, record.lastActiveAt, record.goal?.kilo].every(Number.isFinite);

/** The active copy is never the older one; the paused copy serves when it is damaged. */
export async function readStoredWalkSession(): Promise<StoredWalk | undefined> {
  const keys = [ACTIVE_WALK_KEY, PAUSED_WALK_KEY];
  return (await Promise.all(keys.map((key) => readOptionalJSON<Partial<StoredWalk>>(key)))).find(isWalk);
}
