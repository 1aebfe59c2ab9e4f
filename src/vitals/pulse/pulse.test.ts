import { afterEach, describe, expect, test, vi } from 'vitest';
import { createPulseSampler, type PulseFrame } from '../../phone/browser/pulseFrames.ts';
import { phone, type VelmoraPulseSample } from '../../phone/index.ts';
import {
  estimatePulseFromAutocorrelation,
  estimatePulseFromSamples,
  findBeats,
  fuseEstimates,
} from './pulseEstimator.ts';
import { isWeakSignal, toSignalSample } from './pulseRules.ts';
import { runMeasurement } from './pulseService.ts';
import { fingerFrames } from './testing.ts';

function samplesOf(frames: PulseFrame[]) {
  const samples: VelmoraPulseSample[] = [];
  frames.forEach(createPulseSampler((sample) => samples.push(sample)));
  return samples;
}
const pulseOf = (frames: PulseFrame[]) =>
  estimatePulseFromSamples(samplesOf(frames).flatMap((sample) => toSignalSample(sample) ?? []))?.bpm;

describe('from frames to a pulse', () => {
  // 64 and 83 lie between two whole numbers of samples a beat.
  test.each([52, 64, 72, 83, 100])('%i beats a minute are found within 2', (bpm) => {
    expect(Math.abs((pulseOf(fingerFrames(bpm)) ?? 0) - bpm)).toBeLessThanOrEqual(2);
  });

  test.each([
    { why: 'a face', change: (frame: PulseFrame) => ({ ...frame, green: 170, blue: 140 }) },
    { why: 'a dark room', change: (frame: PulseFrame) => ({ ...frame, red: frame.red / 12, green: 1, blue: 1 }) },
    { why: 'a still red picture', change: (frame: PulseFrame) => ({ ...frame, red: 230 }) },
  ])('$why gives no pulse', ({ change }) => {
    expect(pulseOf(fingerFrames(72).map(change))).toBeUndefined();
  });

  test('nine samples a second, and no burst after the camera stalled', () => {
    expect(samplesOf(fingerFrames(72))).toHaveLength(125);
    const stalled = samplesOf(fingerFrames(72).filter(({ time }) => time < 4000 || time >= 6000));
    expect(stalled.length).toBeLessThanOrEqual(108);
  });
});

describe('the estimator', () => {
  const times = (count: number) => Array.from({ length: count }, (_, i) => i * 100);

  test('a beat lies between two samples, and of two close peaks the higher one counts', () => {
    expect(findBeats([0, 1, 1, 0], times(4), 0.1)).toEqual([150]);
    expect(findBeats([0, 1, 0, 0, 2, 0, 0, 0, 1, 0], times(10), 0.1)).toEqual([400, 800]);
  });

  test('the autocorrelation finds the beat of a short series', () => {
    const wave = times(14).map((time) => Math.sin((2 * Math.PI * time) / 800));
    expect(estimatePulseFromAutocorrelation(wave, times(14), 0.7)).toMatchObject({ bpm: 75, source: 'autocorr' });
    expect(estimatePulseFromAutocorrelation(wave, times(14).fill(0), 0.7)).toBeNull();
  });

  test.each([
    { bpms: [60, 100], bpm: 80, confidence: 1, why: 'all stay when none is near the median' },
    { bpms: [70, 72, 110], bpm: 71, confidence: 0.72, why: 'an outlier goes, with its confidence' },
    { bpms: [71, 72], bpm: 72, confidence: 0.72, why: 'a half rounds up' },
  ])('fuses $bpms: $why', ({ bpms, bpm, confidence }) => {
    const candidates = bpms.map((one) => ({ bpm: one, confidence: one / 100, sampleCount: 22, peakCount: 3 }));
    expect(fuseEstimates(candidates, 40)).toMatchObject({ bpm, confidence, sampleCount: 40 });
  });

  test.each([
    [7, 0, true],
    [10, 6, true],
    [10, 5, false],
  ])('%i samples with %i weak ones: weak signal is %s', (count, weak, expected) => {
    const samples = times(count).map((time, i) => ({ time, signal: 2, confidence: i < weak ? 0.05 : 1 }));
    expect(isWeakSignal(samples)).toBe(expected);
  });
});

describe('a run', () => {
  afterEach(() => vi.useRealTimers());

  test('is unavailable when the camera does not start', async () => {
    phone.VelmoraPulseMeasure = { startMeasurement: () => Promise.reject(new Error('busy')), stopMeasurement: vi.fn() };
    expect(await runMeasurement(new AbortController().signal, () => {})).toEqual({ kind: 'unavailable' });
  });

  test('that is aborted stops the sampler at once and gives no pulse, whatever it had collected', async () => {
    vi.useFakeTimers();
    const stopMeasurement = vi.fn(async () => {});
    phone.VelmoraPulseMeasure = { startMeasurement: async () => {}, stopMeasurement };
    const control = new AbortController();
    const outcome = runMeasurement(control.signal, () => {});
    for (const sample of samplesOf(fingerFrames(72))) phone.events.emit('VelmoraPulseSample', sample);
    await vi.advanceTimersByTimeAsync(13_000);
    control.abort();
    expect(stopMeasurement).toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(2000);
    expect(await outcome).toEqual({ kind: 'cancelled' });
  });
});
