import i18next from 'i18next';
import type { VelmoraPulseMeasure } from '../contract.ts';
import { events } from './events.ts';
import { meanColours, toPulseSample } from './pulseFrames.ts';
import { wakeLock } from './wakeLock.ts';

/** Image capture settings that the DOM types lack. */
type Controls = { torch?: boolean; exposureMode?: string[]; whiteBalanceMode?: string[] };

const VIDEO = { width: { ideal: 320 }, height: { ideal: 240 }, frameRate: { ideal: 30 } };
const CANVAS_SIDE = 48;
/** Auto exposure gets this many samples with a finger on the lens before it is locked. */
const SETTLING_SAMPLES = 20;

const controlsOf = (track: MediaStreamTrack) => (track.getCapabilities?.() ?? {}) as Controls;
const apply = (track: MediaStreamTrack, settings: object) => track.applyConstraints({ ...VIDEO, advanced: [settings] });
const reportError = (key: string) => events.emit('VelmoraPulseStatus', { status: 'error', message: i18next.t(key) });

async function openTrack(which: MediaTrackConstraints): Promise<MediaStreamTrack> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { ...VIDEO, ...which } });
  return stream.getVideoTracks()[0] as MediaStreamTrack;
}

/** Of several back cameras usually only one has the torch, and it need not be the default. */
async function openBackCamera(): Promise<MediaStreamTrack> {
  const devices = (await navigator.mediaDevices.enumerateDevices()) as InputDeviceInfo[];
  const backCameras = devices.filter((device) => device.getCapabilities?.().facingMode?.includes('environment'));
  for (const { deviceId } of backCameras.length > 1 ? backCameras : []) {
    const track = await openTrack({ deviceId: { exact: deviceId } }).catch(() => null);
    if (track && controlsOf(track).torch) return track;
    track?.stop();
  }
  return openTrack({ facingMode: 'environment' });
}

/** Auto exposure and white balance would work against the pulse. */
function lockExposure(track: MediaStreamTrack): void {
  const { torch, exposureMode, whiteBalanceMode } = controlsOf(track);
  const locks = {
    ...(exposureMode?.includes('manual') && { exposureMode: 'manual' }),
    ...(whiteBalanceMode?.includes('manual') && { whiteBalanceMode: 'manual' }),
  };
  if (Object.keys(locks).length === 0) return;
  apply(track, { ...locks, ...(torch && { torch }) }).catch((error) => console.warn('[Pulse] not locked:', error));
}

async function sampleFrames(track: MediaStreamTrack, signal: AbortSignal): Promise<void> {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
  video.srcObject = new MediaStream([track]);
  const canvas = new OffscreenCanvas(CANVAS_SIDE, CANVAS_SIDE);
  const context = canvas.getContext('2d', { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;
  let covered = 0;
  let startedAt: number | undefined;
  const onFrame: VideoFrameRequestCallback = (_, { mediaTime }) => {
    if (signal.aborted) return;
    // The frame's own timestamp: a busy main thread delays the callback, not the beat.
    startedAt ??= Date.now() - mediaTime * 1000;
    context.drawImage(video, 0, 0, CANVAS_SIDE, CANVAS_SIDE);
    const { data } = context.getImageData(0, 0, CANVAS_SIDE, CANVAS_SIDE);
    const sample = toPulseSample({ time: startedAt + mediaTime * 1000, ...meanColours(data) });
    if (sample.confidence > 0 && ++covered === SETTLING_SAMPLES) lockExposure(track);
    events.emit('VelmoraPulseSample', sample);
    video.requestVideoFrameCallback(onFrame);
  };
  video.requestVideoFrameCallback(onFrame);
  signal.addEventListener('abort', () => {
    video.srcObject = null;
  });
  await video.play();
}

async function start(signal: AbortSignal): Promise<void> {
  const track = await openBackCamera();
  if (signal.aborted) return track.stop();
  const release = wakeLock.hold();
  signal.addEventListener('abort', () => {
    track.stop(); // also switches the torch off
    release();
  });
  track.addEventListener('ended', () => reportError('heartWatch.phoneMeasureCameraUnavailable'));
  const isLit =
    controlsOf(track).torch &&
    (await apply(track, { torch: true }).then(
      () => true,
      () => false,
    ));
  if (signal.aborted) return;
  await sampleFrames(track, signal);
  events.emit('VelmoraPulseStatus', { status: 'started' });
  if (!isLit) reportError('app.pulse.noTorch');
}

let running: AbortController | undefined;

export const pulseMeasure: VelmoraPulseMeasure = {
  async startMeasurement() {
    running?.abort();
    const own = new AbortController();
    running = own;
    try {
      await start(own.signal);
    } catch (error) {
      own.abort();
      throw error;
    }
  },
  stopMeasurement: async () => running?.abort(),
};
