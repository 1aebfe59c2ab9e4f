import { logErrors } from '../../shared/async.ts';

/** What one moment of a walk may bring, the least worth hearing first. */
const KINDS = ['level', 'percent', 'badge', 'distance', 'target', 'steps', 'calories'] as const;
type Kind = (typeof KINDS)[number];

/** The screen shows these anyway, so they are spoken only into a long silence. */
const SMALL_NEWS: Kind[] = ['level', 'percent', 'badge'];
const LONG_SILENCE_MS = 600_000;

let best: { kind: Kind; speak: () => Promise<unknown> } | undefined;
let spokenAt = 0;

/** The walk's start or resume is news of its own. */
export function resetNews(): void {
  best = undefined;
  spokenAt = Date.now();
}

export function noteNews(kind: Kind, speak: () => Promise<unknown>): void {
  if (!best || KINDS.indexOf(kind) >= KINDS.indexOf(best.kind)) best = { kind, speak };
}

/** One sentence for all that this moment has brought. */
export function speakNews(): void {
  const news = best;
  best = undefined;
  if (!news || (SMALL_NEWS.includes(news.kind) && Date.now() - spokenAt < LONG_SILENCE_MS)) return;
  spokenAt = Date.now();
  void logErrors('[Walk] not spoken:', news.speak());
}
