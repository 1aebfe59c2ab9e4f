import { getNextBusinessBoundary, isSameBusinessDay } from '../../core/day/businessDay.ts';
import type { WalkHistoryEntry } from '../../core/records/activity/walkHistory.ts';
import type { WalkPoint, WalkSessionState } from '../../core/walk/walkSession.ts';
import { roundTo } from '../../shared/numbers.ts';
import type { WalkHeartSummary } from './heartSummary.ts';
import { figuresOf, isBurnWalk, type WalkGoal } from './walkFigures.ts';

const MAX_HEART_SAMPLES = 500;

const toIso = (time: number) => new Date(time).toISOString();

/** The middle of the walk's longest part within one local day. Of equal parts, the last. */
export function resolveWalkRecordTimestamp(startedAt: string | null, now: number): string {
  let best = { from: now, to: now };
  for (let from = Date.parse(startedAt ?? ''); from < now; ) {
    const to = Math.min(now, getNextBusinessBoundary(from).getTime());
    const lead = to - from - (best.to - best.from);
    if (lead > 0 || (lead === 0 && to === now)) best = { from, to };
    from = to;
  }
  return toIso(Math.round((best.from + best.to) / 2));
}

/** Pauses included. When the clock was set back, the track has to tell. */
export function resolveWalkDurationMinutes(startedAt: string | null, now: number, points: WalkPoint[] = []): number {
  const whole = (minutes: number) => Math.max(1, Math.round(minutes));
  const elapsed = now - Date.parse(startedAt ?? '');
  if (elapsed > 0) return whole(elapsed / 60_000);
  const times = points.map((point) => point.capturedAt).filter((time) => time > 0);
  return whole(times.length > 1 ? (Math.max(...times) - Math.min(...times)) / 60_000 : points.length / 12);
}

export const averageSpeedKmh = (km: number, minutes: number) => km / (minutes / 60);

export interface EndedWalk {
  walk: WalkSessionState;
  goal: WalkGoal;
  heart: WalkHeartSummary;
  endedAt: number;
}

export function toHistoryEntry(userId: string, { walk, goal, heart, endedAt }: EndedWalk): WalkHistoryEntry {
  const { km, steps, burned, isBurnDone } = figuresOf(walk, goal);
  const { heartSamples, heartSource, heartMinBpm, heartMaxBpm, heartAvgBpm } = heart;
  // A watch may give a sample a second, and the log is sent and kept whole.
  const every = Math.ceil(heartSamples.length / MAX_HEART_SAMPLES);
  return {
    // By the start, so that a walk saved twice (a retry, a second tab) stays one entry.
    id: `walk-${Date.parse(walk.startedAt ?? '') || endedAt}`,
    userId,
    tarih: resolveWalkRecordTimestamp(walk.startedAt, endedAt),
    adim: steps,
    mesafe: roundTo(km, 2),
    sure: resolveWalkDurationMinutes(walk.startedAt, endedAt, walk.routePoints),
    walkMode: goal.walkMode,
    ...(isBurnWalk(goal) && {
      gida: goal.gida,
      consumptionEntryId: goal.consumptionEntryId,
      hedefKalori: Math.round(goal.hedefKalori),
      // "Done" forgives the last kcal, which must not keep the food in the burn queue.
      yakilanKalori: Math.round(isBurnDone ? goal.hedefKalori : burned),
      burnCompleted: isBurnDone,
    }),
    heartTrackingEnabled: walk.heartTrackingEnabled,
    ...(heartSource && { heartSource }),
    ...(heartSamples.length > 0 && { heartSampleCount: heartSamples.length, heartMinBpm, heartMaxBpm, heartAvgBpm }),
    heartSamples: heartSamples.filter((_, i) => i % every === 0).map(({ time, bpm }) => ({ time: toIso(time), bpm })),
    createdAt: toIso(endedAt),
    crossesMidnight: !isSameBusinessDay(walk.startedAt ?? endedAt, endedAt),
  };
}
