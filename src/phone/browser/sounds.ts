import type { VelmoraGameSound } from '../contract.ts';

type SoundName = Parameters<VelmoraGameSound['play']>[0];

interface Tone {
  at: number; // seconds
  from: number; // Hz
  to?: number; // glides there
  lasts: number; // seconds
  loud: number; // 0 to 1
  shape?: OscillatorType;
}

/** A bubble under water: a short, soft tone that rises. */
const bubble = (at: number, from: number, loud: number): Tone => ({ at, from, to: from * 2.1, lasts: 0.11, loud });
const bell = (at: number, from: number, lasts: number, loud: number): Tone[] => [
  { at, from, lasts, loud },
  { at, from: from * 2.76, lasts: lasts * 0.35, loud: loud * 0.18 },
];

const sounds: Record<SoundName, () => Tone[]> = {
  tap: () => [{ at: 0, from: 620, to: 430, lasts: 0.07, loud: 0.4, shape: 'triangle' }],
  success: () => [523.25, 659.25, 783.99, 1046.5].flatMap((note, i) => bell(i * 0.09, note, 0.6, 0.25)),
  // also the alarm after a fall, so it has to be heard from a pocket
  fail: () => [
    { at: 0, from: 740, to: 700, lasts: 0.24, loud: 0.55, shape: 'triangle' },
    { at: 0.2, from: 494, to: 466, lasts: 0.42, loud: 0.6, shape: 'triangle' },
  ],
  reset: () => [...bell(0, 659.25, 0.3, 0.22), ...bell(0.1, 493.88, 0.45, 0.22)],
  // heard many times a day: never twice quite the same, as with real water
  water: () => {
    const pitch = 0.94 + Math.random() * 0.12;
    return [bubble(0, 330 * pitch, 0.34), bubble(0.085, 440 * pitch, 0.26), bubble(0.155, 560 * pitch, 0.3)];
  },
};

/** Plays a sound into any audio context, and returns how many seconds it takes. */
export function schedule(name: SoundName, context: BaseAudioContext): number {
  const start = context.currentTime + 0.01;
  const tones = sounds[name]();
  for (const { at, from, to, lasts, loud, shape = 'sine' } of tones) {
    const tone = new OscillatorNode(context, { type: shape, frequency: from });
    const volume = new GainNode(context, { gain: 0 });
    const begins = start + at;
    const ends = begins + lasts;
    if (to) tone.frequency.setValueAtTime(from, begins).exponentialRampToValueAtTime(to, ends);
    // without the short rise and the long fall it would click
    volume.gain.setValueAtTime(0, begins).linearRampToValueAtTime(loud, begins + 0.008);
    volume.gain.setTargetAtTime(0, begins + 0.008, lasts / 4.5);
    volume.gain.linearRampToValueAtTime(0, ends + lasts * 0.3);
    tone.connect(volume).connect(context.destination);
    tone.start(begins);
    tone.stop(ends + lasts * 0.3);
  }
  return Math.max(...tones.map((tone) => tone.at + tone.lasts * 1.3));
}

const QUIET_MS = 3000;
let context: AudioContext | undefined;
let resting: ReturnType<typeof setTimeout> | undefined;

export async function play(name: SoundName): Promise<boolean> {
  if (navigator.userActivation?.hasBeenActive === false) return false; // silent until the first tap
  context ??= new AudioContext();
  clearTimeout(resting);
  if (context.state !== 'running') await context.resume();
  const seconds = schedule(name, context);
  resting = setTimeout(() => context?.suspend(), seconds * 1000 + QUIET_MS); // a running one costs battery
  return true;
}
