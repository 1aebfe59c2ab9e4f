import type { SleepSession } from '../../phone/index.ts';
import { sum } from '../../shared/numbers.ts';

type Span = readonly [start: number, end: number];

const lengthOf = (spans: Span[]) => sum(spans.map(([start, end]) => end - start));

/** What is left of the spans without this stretch. */
const without = (spans: Span[], [from, to]: Span): Span[] =>
  spans.flatMap(([start, end]): Span[] => {
    const rest: Span[] = [
      [start, Math.min(end, from)],
      [Math.max(start, to), end],
    ];
    return rest.filter(([a, b]) => a < b);
  });

const spanOf = ({ startTime, endTime }: Pick<SleepSession, 'startTime' | 'endTime'>): Span => [startTime, endTime];

/** The session as if only this part of it had been recorded. */
function takePart(session: SleepSession, part: Span[]): SleepSession {
  const share = lengthOf(part) / (session.endTime - session.startTime);
  const isKept = (time: number) => part.some(([start, end]) => time >= start && time < end);
  return {
    ...session,
    durationMinutes: session.durationMinutes * share,
    stageCount: Math.round(session.stageCount * share),
    cycleCount: Math.round(session.cycleCount * share),
    awakeMinutes: session.awakeMinutes * share,
    lightMinutes: session.lightMinutes * share,
    deepMinutes: session.deepMinutes * share,
    remMinutes: session.remMinutes * share,
    stages: session.stages.filter(({ startTime, endTime }) => isKept((startTime + endTime) / 2)),
  };
}

/**
 * A watch and a phone that saw the same night both tell it to the health store. Time that several sessions cover counts
 * in one of them alone: one with sleep stages if there is one, else the longest. In the order given.
 */
export function countSleepOnce(sessions: readonly SleepSession[]): SleepSession[] {
  const hasSpan = ({ startTime, endTime }: SleepSession) => endTime > startTime;
  const fullestFirst = sessions
    .filter(hasSpan)
    .sort((a, b) => Number(b.stageCount > 0) - Number(a.stageCount > 0) || b.durationMinutes - a.durationMinutes);
  const parts = new Map<SleepSession, Span[]>();
  for (const session of fullestFirst) {
    const free = [...parts.keys()].map(spanOf).reduce(without, [spanOf(session)]);
    parts.set(session, free);
  }
  return sessions.flatMap((session) => {
    const part = parts.get(session);
    if (!part || lengthOf(part) === session.endTime - session.startTime) return session;
    return part.length > 0 ? takePart(session, part) : [];
  });
}
