// Synthetic bedroom sound for tests, 16 kHz.

const CHUNK_SAMPLES = 1600;

export interface Bursts {
  hertz?: number;
  everyMs?: number;
  lengthMs?: number;
  amplitude?: number;
}

/** Faint noise with a tone at regular times. By default that is a snore; with `amplitude: 0`, a quiet room. */
export function aSound(
  seconds: number,
  { hertz = 110, everyMs = 4000, lengthMs = 1000, amplitude = 3000 }: Bursts = {},
) {
  let seed = 1;
  return Int16Array.from({ length: seconds * 16_000 }, (_, i) => {
    seed = (seed * 48_271) % 2_147_483_647;
    const isInBurst = (i / 16) % everyMs >= everyMs - lengthMs;
    return (seed % 81) - 40 + (isInBurst ? amplitude * Math.sin((2 * Math.PI * hertz * i) / 16_000) : 0);
  });
}

export const chunksOf = (samples: Int16Array) =>
  Array.from({ length: Math.floor(samples.length / CHUNK_SAMPLES) }, (_, i) =>
    samples.subarray(i * CHUNK_SAMPLES, (i + 1) * CHUNK_SAMPLES),
  );

export const toBase64 = (samples: Int16Array) =>
  Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength).toString('base64');
