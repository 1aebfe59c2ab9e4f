/**
 * Steps and score have several sources that each count a part of the day, so the day's figure is the highest of them.
 * Of every other metric it is the newest reading. The phone and the server both go by this.
 */
export const takesHighestSource = (metric: string) => metric === 'steps' || metric === 'score';

/** The source of the phone's own step count. It only grows during a day: fewer come from a phone that was not carried. */
export const DEVICE_STEPS = 'device_steps';

/** The source of the total that the score card computes for the day. */
export const SCORE_CARD = 'velmora_score_card';

/**
 * The figures of the day that a reading counts for. The score card's total can be below zero, or below the points that
 * were earned: it is one of the sources of "score", and is also kept by itself, as "score_card".
 */
export const figuresOfReading = ({ metric, source }: { metric: string; source?: string }) =>
  source === SCORE_CARD ? [metric, 'score_card'] : [metric];
