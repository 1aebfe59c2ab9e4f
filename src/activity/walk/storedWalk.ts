import { getWalkSessionState, type WalkPoint, type WalkSessionState } from '../../core/clients/walkSession.ts';
import { ACTIVE_WALK_KEY, PAUSED_WALK_KEY } from '../../core/records/activity/keys.ts';
import { readOptionalJSON } from '../../core/store/json.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { getWalkDetails, type WalkDetails } from './walkDetails.ts';

type StoredWalk = WalkSessionState & Pick<WalkDetails, 'goal' | 'lastActiveAt' | 'plannedRoute' | 'unsavedEnd'>;

/** Each point is serialised once: after hours of walking, the whole track would take most of a frame. */
const pointTexts = new WeakMap<WalkPoint, string>();

function pointText(point: WalkPoint): string {
  const text = pointTexts.get(point) ?? JSON.stringify(point);
  pointTexts.set(point, text);
  return text;
}

function serialise(): string {
  const { routePoints, ...walk } = getWalkSessionState();
  const { goal, lastActiveAt, plannedRoute, unsavedEnd } = getWalkDetails();
  const fields = JSON.stringify({ ...walk, goal, lastActiveAt, plannedRoute, unsavedEnd });
  return `{"routePoints":[${routePoints.map(pointText).join(',')}],${fields.slice(1)}`;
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
