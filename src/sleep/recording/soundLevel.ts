import { roundTo } from '../../shared/numbers.ts';

export const SAMPLES_PER_MS = 16;

/** The samples of a base64 chunk of 16-bit little-endian PCM. None when it cannot be decoded. */
export function decodeChunk(base64: string): Int16Array {
  try {
    const bytes = atob(base64);
    const samples = new Int16Array(bytes.length >> 1);
    for (let i = 0; i < samples.length; i++) samples[i] = bytes.charCodeAt(2 * i) | (bytes.charCodeAt(2 * i + 1) << 8);
    return samples;
  } catch (error) {
    console.warn('Ses parcasi cozulmedi:', error);
    return new Int16Array();
  }
}

/** A relative loudness from 30 (silence) to 95 (full scale), not a calibrated sound pressure. 0 without samples. */
export function estimateDb(samples: Int16Array): number {
  if (samples.length === 0) return 0;
  let squares = 0;
  for (const sample of samples) squares += sample * sample;
  return roundTo(30 + (65 * Math.sqrt(squares / samples.length)) / 32_768, 1);
}

/** A one-pole low-pass at about 500 Hz. */
const LOW_PASS = 0.18;
const NOISE_FLOOR_CHUNKS = 100;
const MIN_NOISE_FLOOR = 0.5;
const MIN_RISE = 2;
const MIN_LOW_SHARE = 0.4;

/**
 * Returns a test to call with every chunk in order: is it a deep sound that stands out from the room's noise floor?
 * Both measures are ratios, because microphones differ too much for a fixed loudness.
 */
export function createDeepSoundTest(): (samples: Int16Array) => boolean {
  const recentLows = new Float64Array(NOISE_FLOOR_CHUNKS).fill(Infinity);
  let chunks = 0;
  let filtered = 0;
  return (samples) => {
    const offset = samples.reduce((total, sample) => total + sample, 0) / samples.length;
    let squares = 0;
    let lowSquares = 0;
    for (const sample of samples) {
      const centred = sample - offset;
      filtered += LOW_PASS * (centred - filtered);
      squares += centred * centred;
      lowSquares += filtered * filtered;
    }
    const low = Math.sqrt(lowSquares / samples.length);
    recentLows[chunks++ % NOISE_FLOOR_CHUNKS] = low;
    const quiet = Math.max(MIN_NOISE_FLOOR, Math.min(...recentLows));
    return low >= MIN_RISE * quiet && low >= MIN_LOW_SHARE * Math.sqrt(squares / samples.length);
  };
}
