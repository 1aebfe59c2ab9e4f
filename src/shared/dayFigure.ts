/**
 * Steps and score have several sources that each count a part of the day, so the day's figure is the highest of them.
 * Of every other metric it is the newest reading. The phone and the server both go by this.
 */
export const takesHighestSource = (metric: string) => metric === 'steps' || metric === 'score';

/** The source of the phone's own step count. It only grows during a day: fewer come from a phone that was not carried. */
export const DEVICE_STEPS = 'device_steps';
