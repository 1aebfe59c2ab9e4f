import { SAMPLE_EVERY_MS } from './stepRules.ts';

/** The same numbers from -1 to 1 at every run. */
export function aNoise(seed: number) {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return (2 * state) / 2_147_483_647 - 1;
  };
}

const GRAVITY = 9.81;

const turn = (a: number, b: number, angle: number) => [
  a * Math.cos(angle) - b * Math.sin(angle),
  a * Math.sin(angle) + b * Math.cos(angle),
];

/**
 * What the accelerometer of a phone in a trouser pocket reads during a walk. The body rises and falls by 4 cm at every
 * step, lands on its heel, and sways once in two steps; no two steps are alike, and the phone swings with the leg. In a swinging
 * hand the steps of one foot are weaker: `uneven` says by how much.
 */
export function* aWalk({ steps = 200, stepsPerMinute = 110, strength = 1, secondPush = 0.4, uneven = 0, seed = 1 }) {
  const noise = aNoise(seed);
  const frequency = (2 * Math.PI * stepsPerMinute) / 60;
  const heelStrike = Math.PI * noise();
  const surge = Math.PI * noise();
  let vigour = strength;
  let pace = 1;
  for (let phase = 0, taken = 0; taken < steps; phase += (frequency * pace * SAMPLE_EVERY_MS) / 1000) {
    if (phase >= 2 * Math.PI * (taken + 1)) {
      taken += 1;
      const foot = taken % 2 ? uneven : -uneven;
      vigour = strength * (1 + 0.2 * noise() - foot);
      pace = 1 + 0.05 * noise() + foot / 4;
    }
    const push = vigour * 0.02 * frequency ** 2;
    const up = GRAVITY + push * (Math.sin(phase) + secondPush * Math.sin(2 * phase + heelStrike)) + 0.3 * noise();
    const forward = 0.5 * push * Math.sin(phase + surge) + 0.3 * noise();
    const sideways = 0.3 * push * Math.sin(phase / 2) + 0.3 * noise();
    const [y = 0, tilted = 0] = turn(forward, up, 1.2 + 0.4 * Math.sin(phase / 2));
    const [x = 0, z = 0] = turn(sideways, tilted, 0.5);
    yield { x, y, z };
  }
}

/** The same phone on a table: only the sensor's own noise, and its scale is never quite right. */
export function* aRest({ readings = 1000, scale = 1.03 }) {
  const noise = aNoise(7);
  for (let i = 0; i < readings; i += 1) {
    yield { x: 0.05 * noise(), y: 0.05 * noise(), z: scale * GRAVITY + 0.05 * noise() };
  }
}
