import { withTimeout } from '../../shared/async.ts';
import type { Camera } from '../contract.ts';
import { files } from './files.ts';

/** Enough for text recognition on a whole page. */
const LONG_SIDE = 2560;
const JPEG_QUALITY = 0.88;
const STILL_TIMEOUT_MS = 4000;

/** Some browsers cannot be asked for the permission, or grant it once: the last answer stands in. */
let lastAnswer: 'granted' | 'not-determined' | 'denied' = 'not-determined';

// A desktop's only camera counts as the back one.
const openStream = () =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
  });

function stop(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/** A still at the sensor's resolution where the browser can take one, else the current video frame. */
async function capture(video: HTMLVideoElement, track: MediaStreamTrack): Promise<ImageBitmap> {
  const takeStill = async () => createImageBitmap(await new ImageCapture(track).takePhoto());
  const still = await withTimeout(takeStill(), STILL_TIMEOUT_MS, null).catch(() => null);
  return still ?? createImageBitmap(video);
}

/** A still can be a PNG, or a JPEG of 12 MB with the position in it. Re-encoding settles all three. */
function toJpeg(picture: ImageBitmap, longSide: number): Promise<Blob> {
  const scale = Math.min(1, longSide / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(Math.round(picture.width * scale), Math.round(picture.height * scale));
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY });
}

export const camera: Camera = {
  async permission() {
    const state = await navigator.permissions?.query({ name: 'camera' }).then(
      (status) => status.state,
      () => undefined,
    );
    return state === 'granted' || state === 'denied' ? state : lastAnswer;
  },

  async requestPermission() {
    try {
      stop(await openStream());
      lastAnswer = 'granted';
    } catch (error) {
      // A camera that is busy or broken is no refusal: opening it reports what is wrong.
      lastAnswer = /NotAllowed|Security/.test((error as Error).name) ? 'denied' : 'granted';
    }
    return lastAnswer;
  },

  hasBackCamera: async () =>
    (await navigator.mediaDevices.enumerateDevices()).some(({ kind }) => kind === 'videoinput'),

  open(video, events) {
    const closed = new AbortController();
    const { signal } = closed;
    let stream: MediaStream | undefined;
    const start = async () => {
      stream = await openStream();
      if (signal.aborted) return stop(stream);
      stream.getVideoTracks()[0]?.addEventListener('ended', () => events.onError(new Error('Camera lost')), { signal });
      video.addEventListener('playing', events.onInitialized, { signal });
      video.srcObject = stream;
      await video.play();
    };
    start().catch((error) => signal.aborted || events.onError(error));

    return {
      async takePhoto({ temporary, longSide = LONG_SIDE } = {}) {
        const track = stream?.getVideoTracks()[0];
        if (track?.readyState !== 'live') throw new Error('The camera is not open.');
        return files.keep(await toJpeg(await capture(video, track), longSide), 'photo.jpg', { temporary });
      },
      close() {
        closed.abort();
        stop(stream);
        if (video.srcObject === stream) video.srcObject = null;
      },
    };
  },
};
