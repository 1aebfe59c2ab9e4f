import type { WalkPoint } from '../../core/walk/walkSession.ts';
import { distanceBetween } from '../geo.ts';

export const POLL_MS = 4000;
const WORST_ACCURACY_M = 25;
/** Shorter moves are GPS noise. They add up against the last point, so slow walking still counts. */
const SHORTEST_MOVE_M = 7;
const FASTEST_M_PER_S = 3.4;
const RIDE_AFTER_S = 60;

export const isAccurate = (fix: WalkPoint) => fix.accuracy <= WORST_ACCURACY_M;

export interface Move {
  /** "begins" and "walked" put the fix on the track. */
  kind: 'inaccurate' | 'near' | 'tooFast' | 'begins' | 'walked';
  /** From the last point. Only "walked" adds it to the distance. */
  metres: number;
}

/** What a fix means for the track. `last` is undefined at the start and after a pause. */
export function judgeMove(last: WalkPoint | undefined, next: WalkPoint): Move {
  if (!isAccurate(next)) return { kind: 'inaccurate', metres: 0 };
  if (!last) return { kind: 'begins', metres: 0 };
  const metres = distanceBetween(last, next);
  if (metres < SHORTEST_MOVE_M) return { kind: 'near', metres };
  const isTimed = last.capturedAt > 0 && next.capturedAt > last.capturedAt;
  const seconds = (isTimed ? next.capturedAt - last.capturedAt : POLL_MS) / 1000;
  if (metres / seconds <= FASTEST_M_PER_S) return { kind: 'walked', metres };
  // Without a new beginning, a bus ride would count as soon as enough time had passed to have walked it.
  return { kind: seconds >= RIDE_AFTER_S ? 'begins' : 'tooFast', metres };
}
