const PHASES = ['inhale', 'hold1', 'exhale', 'hold2'] as const;
export type BreathPhase = (typeof PHASES)[number];

/** The seconds of each phase, and how often the four are repeated. */
export type BreathPreset = Record<BreathPhase, number> & { key: string; cycles: number };

export const BREATH_PRESETS: [BreathPreset, ...BreathPreset[]] = [
  { key: 'calm', inhale: 4, hold1: 4, exhale: 6, hold2: 2, cycles: 6 },
  { key: 'box', inhale: 4, hold1: 4, exhale: 4, hold2: 4, cycles: 5 },
  { key: 'focus', inhale: 5, hold1: 2, exhale: 5, hold2: 2, cycles: 7 },
];

const cycleSeconds = ({ inhale, hold1, exhale, hold2 }: BreathPreset) => inhale + hold1 + exhale + hold2;

export const routineSeconds = (preset: BreathPreset) => cycleSeconds(preset) * preset.cycles;

/** "4-4-6-2" */
export const rhythmOf = (preset: BreathPreset) => PHASES.map((phase) => preset[phase]).join('-');

/** Where the routine stands after so many whole seconds. At its end the last hold has no second left. */
export function positionAt(
  preset: BreathPreset,
  elapsed: number,
): { phase: BreathPhase; cycle: number; secondsLeft: number } {
  const cycle = Math.floor(elapsed / cycleSeconds(preset)) + 1;
  let secondsLeft = -(elapsed % cycleSeconds(preset));
  for (const phase of cycle <= preset.cycles ? PHASES : []) {
    secondsLeft += preset[phase];
    if (secondsLeft > 0) return { phase, cycle, secondsLeft };
  }
  return { phase: 'hold2', cycle: preset.cycles, secondsLeft: 0 };
}
