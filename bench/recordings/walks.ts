/*
 * Replays recorded position fixes on a simulated poll clock and passes when each walk's summed
 * metres lie within the bounds of its truth, ends included.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { judgeMove, POLL_MS } from '../../src/activity/walk/trackRules.ts';
import type { WalkPoint } from '../../src/core/walk/walkSession.ts';
import { readCsv } from '../readCsv.ts';

const FRESH_MS = 5000;

/** Polls as a walk does: the newest fix if it is fresh, else the next one when it comes. */
function walkedMetres(fixes: WalkPoint[]): number {
  let last: WalkPoint | undefined;
  let seen: WalkPoint | undefined;
  let metres = 0;
  let answeredAt = 0;
  for (let now = fixes[0]?.capturedAt ?? 0; now <= (fixes.at(-1)?.capturedAt ?? 0); now += POLL_MS) {
    // Fixes must be in order of time, since findLast takes the newest and find the next.
    const fix =
      fixes.findLast(({ capturedAt }) => capturedAt <= now && now - capturedAt <= FRESH_MS) ??
      fixes.find(({ capturedAt }) => capturedAt > now);
    // A poll at 10 s with fixes at 4 and 13 s waits for the later one, so polls before 13 s are
    // skipped.
    if (!fix || now < answeredAt) continue;
    answeredAt = Math.max(now, fix.capturedAt);
    // A fix reused while fresh carries the time of the poll, not its own.
    const point = { ...fix, capturedAt: answeredAt };
    const move = judgeMove(last, point, seen);
    if (move.kind === 'walked') metres += move.metres;
    if (['walked', 'begins', 'near'].includes(move.kind)) seen = point;
    // A near point becomes seen but not last, so the next one is still judged from the older
    // point.
    if (move.kind === 'walked' || move.kind === 'begins') last = point;
  }
  return metres;
}

export default function playWalks(folder: string): boolean {
  const truths: Record<string, Record<'metres' | 'atLeast' | 'atMost', number>> = JSON.parse(
    readFileSync(join(folder, 'truth.json'), 'utf8'),
  );
  const start = Date.now();
  const hits = Object.entries(truths).map(([file, { metres, atLeast, atMost }]) => {
    const fixes = readCsv(join(folder, file)).map((row) => {
      const [seconds = 0, latitude = 0, longitude = 0, accuracy = 0] = row.map(Number);
      return { latitude, longitude, accuracy, capturedAt: start + seconds * 1000 };
    });
    const walked = walkedMetres(fixes);
    console.log(`${file}: ${Math.round(walked)} m, truth ${metres} (${atLeast} to ${atMost})`);
    return walked >= atLeast && walked <= atMost;
  });
  return hits.every(Boolean);
}
