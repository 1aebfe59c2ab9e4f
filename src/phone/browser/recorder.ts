import { withTimeout } from '../../shared/async.ts';
import type { Recorder, VelmoraSleepTrackingForeground } from '../contract.ts';
import { notifyAll } from './listen.ts';
import { permissions } from './permissions.ts';
// Not inlined: the Content Security Policy refuses scripts from data: addresses.
import workletUrl from './recorderWorklet.js?url&no-inline';
import { wakeLock } from './wakeLock.ts';

const FIRST_SOUND_TIMEOUT_MS = 15_000;
const RECONNECT_EVERY_MS = 3000;

const listeners = new Set<(base64: string) => void>();
let closeCapture: (() => void) | undefined;

const toBase64 = (samples: Int16Array) => btoa(String.fromCharCode(...new Uint8Array(samples.buffer)));

/** Voice processing would flatten snoring or remove it as noise. */
const openMicrophone = () =>
  navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  });

/** Captures until `close`, and takes the microphone again after a call or another app had it. */
function capture() {
  const context = new AudioContext({ sampleRate: 16_000, latencyHint: 'playback' });
  let source: MediaStreamAudioSourceNode | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isClosed = false;

  const release = () => {
    source?.disconnect();
    for (const track of source?.mediaStream.getTracks() ?? []) track.stop();
  };

  async function connect(node: AudioWorkletNode) {
    const stream = await openMicrophone();
    release();
    source = context.createMediaStreamSource(stream);
    if (isClosed) release();
    else source.connect(node);
  }

  async function keepAlive(node: AudioWorkletNode) {
    if (context.state !== 'running') void context.resume().catch(() => {});
    // Without the permission the browser would prompt in the middle of the night.
    if (!source?.mediaStream.active && (await permissions.check('RECORD_AUDIO'))) await connect(node).catch(() => {});
    if (!isClosed) timer = setTimeout(keepAlive, RECONNECT_EVERY_MS, node);
  }

  async function open() {
    await context.audioWorklet.addModule(workletUrl);
    const node = new AudioWorkletNode(context, 'pcm-chunks', { channelCount: 1, channelCountMode: 'explicit' });
    node.connect(context.destination); // its output is silent; some browsers only run a node that leads there
    const heard = new Promise<true>((resolve) => {
      node.port.onmessage = ({ data }: MessageEvent<Int16Array>) => {
        if (isClosed) return;
        if (data.some(Boolean)) resolve(true);
        notifyAll(listeners, toBase64(data));
      };
    });
    await connect(node);
    void keepAlive(node);
    if (!(await withTimeout(heard, FIRST_SOUND_TIMEOUT_MS, false))) throw new Error('The microphone gives no sound.');
  }

  function close() {
    isClosed = true;
    clearTimeout(timer);
    release();
    void context.close().catch(() => {});
  }

  return { open, close };
}

/** Keeps no sound: each chunk goes to the listeners and is dropped. */
export const recorder: Omit<Recorder, 'configure'> = {
  async start() {
    closeCapture?.();
    const { open, close } = capture();
    closeCapture = close;
    await open().catch((error) => {
      close();
      throw error;
    });
  },
  async stop() {
    closeCapture?.();
    closeCapture = undefined;
    return '';
  },
  onChunk(listener) {
    listeners.add(listener);
    return { remove: () => void listeners.delete(listener) };
  },
};

let releaseScreen: (() => void) | undefined;

/** A page has no foreground service. It hears only while it is visible, so this keeps the screen on. */
export const sleepForeground: VelmoraSleepTrackingForeground = {
  async start() {
    releaseScreen ??= wakeLock.hold();
    return true;
  },
  async stop() {
    releaseScreen?.();
    releaseScreen = undefined;
    return true;
  },
};
