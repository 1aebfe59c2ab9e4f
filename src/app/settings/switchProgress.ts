/** A switch reports only its start and its end; in between the bar follows the time that switches usually take. */
const EXPECTED_MS = 5200;

const CURVE: [untilMs: number, percent: number][] = [
  [0, 10],
  [900, 45],
  [2400, 80],
  [EXPECTED_MS, 95],
];

/** The bar's percentage, this long after the start of a switch. */
export function getSimulatedProgress(elapsedMs: number): number {
  const next = CURVE.findIndex(([untilMs]) => elapsedMs <= untilMs);
  if (next < 0) return 95;
  const [to, high] = CURVE[Math.max(next, 1)] as [number, number];
  const [from, low] = CURVE[Math.max(next, 1) - 1] as [number, number];
  return low + ((high - low) * (elapsedMs - from)) / (to - from);
}

export const getSwitchStage = (elapsedMs: number): 0 | 1 | 2 => (elapsedMs < 1200 ? 0 : elapsedMs < 3000 ? 1 : 2);

export const getSecondsLeft = (elapsedMs: number) => Math.max(1, Math.ceil((EXPECTED_MS - elapsedMs) / 1000));
