import type { SleepSession } from '../../phone/contract.ts';

const STAGE_SHARES = [
  ['light', 0.5],
  ['deep', 0.2],
  ['rem', 0.25],
  ['awake', 0.05],
] as const;

/** A health store's night with four stages, one after another. */
export function aHealthNight(start: string | number, minutes: number): SleepSession {
  const startTime = new Date(start).getTime();
  let endTime = startTime;
  const stages = STAGE_SHARES.map(([stageType, share]) => {
    const from = endTime;
    endTime += Math.round(minutes * share * 60_000);
    return { stageType, startTime: from, endTime, durationMinutes: minutes * share };
  });
  const [lightMinutes = 0, deepMinutes = 0, remMinutes = 0, awakeMinutes = 0] = stages.map(
    (stage) => stage.durationMinutes,
  );
  return {
    startTime,
    endTime,
    durationMinutes: minutes,
    stages,
    stageCount: 4,
    cycleCount: Math.floor(minutes / 90),
    lightMinutes,
    deepMinutes,
    remMinutes,
    awakeMinutes,
  };
}
