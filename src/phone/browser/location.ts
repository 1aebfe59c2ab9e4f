import type { Fix, VelmoraLocation } from '../contract.ts';

const FRESH_MS = 5000;
const ANSWER_WAIT_MS = 10_000;
const WATCH_ON_MS = 30_000;

let newest: { fix: Fix; at: number } | undefined;
let watch: number | undefined;
let ending: ReturnType<typeof setTimeout> | undefined;
let waiting: ((fix: Fix | null) => void)[] = [];

const read = ({ coords }: GeolocationPosition): Fix => ({
  latitude: coords.latitude,
  longitude: coords.longitude,
  accuracy: coords.accuracy,
});

function answer(fix: Fix | null): void {
  const asked = waiting;
  waiting = [];
  for (const give of asked) give(fix);
}

function stopWatching(): void {
  if (watch !== undefined) navigator.geolocation.clearWatch(watch);
  watch = undefined;
}

/** One watch serves all calls and ends a while after the last: a cold start of the receiver takes too long each time. */
function keepWatching(): void {
  clearTimeout(ending);
  ending = setTimeout(stopWatching, WATCH_ON_MS);
  watch ??= navigator.geolocation.watchPosition(
    (position) => {
      newest = { fix: read(position), at: Date.now() };
      answer(newest.fix);
    },
    (error) => {
      if (error.code !== error.PERMISSION_DENIED) return; // the receiver is still looking
      stopWatching();
      answer(null);
    },
    { enableHighAccuracy: true },
  );
}

export const location: VelmoraLocation = {
  onlyWhileOpen: true,
  async getCurrentLocation() {
    keepWatching();
    if (newest && Date.now() - newest.at <= FRESH_MS) return newest.fix;
    return new Promise((resolve) => {
      waiting.push(resolve);
      setTimeout(() => resolve(null), ANSWER_WAIT_MS);
    });
  },
  async getLastKnownLocation() {
    if (newest) return { ...newest.fix, capturedAt: newest.at };
    return new Promise((resolve) => {
      navigator.geolocation.getCurrentPosition(
        (position) => resolve({ ...read(position), capturedAt: position.timestamp }),
        () => resolve(null), // there has been none since the page opened
        { maximumAge: Infinity, timeout: 0 },
      );
    });
  },
};
