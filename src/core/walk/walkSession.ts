export interface WalkPoint {
  latitude: number;
  longitude: number;
  /** Metres. */
  accuracy: number;
  /** Epoch milliseconds. */
  capturedAt: number;
}

/** The walk in progress. It outlives the walking screen, but not the app. */
export interface WalkSessionState {
  tracking: boolean;
  /** Permissions; null until asked for. */
  izinVar: boolean | null;
  stepPermission: boolean | null;
  heartTrackingEnabled: boolean;
  startedAt: string | null;
  /** Oldest first. */
  routePoints: WalkPoint[];
  /** Metres. */
  mesafe: number;
  adimSayisi: number;
  /** The status line. */
  sonDurum: string;
  currentPoint: WalkPoint | null;
  locationPhase: 'waiting' | 'fixing' | 'ready';
  /** Kilometres, as typed. */
  targetKmInput: string;
  /** Ids of the checkpoints collected, and their points. */
  earnedBadges: string[];
  velmoraScore: number;
  lastPickupText: string;
}

/** The timers and sensors of the walk. They go on while the walking screen is closed. */
export interface WalkSessionHandles {
  stepInterval: ReturnType<typeof setInterval> | null;
  locationPollInterval: ReturnType<typeof setInterval> | null;
  /** Stops the step counter. */
  sensorStop: (() => void) | null;
  /** The day's steps when the walk began. */
  baseStep: number | null;
}

type Listener = (state: WalkSessionState) => void;

const freshState = (): WalkSessionState => ({
  tracking: false,
  izinVar: null,
  stepPermission: null,
  heartTrackingEnabled: false,
  startedAt: null,
  routePoints: [],
  mesafe: 0,
  adimSayisi: 0,
  sonDurum: '',
  currentPoint: null,
  locationPhase: 'waiting',
  targetKmInput: '3.0',
  earnedBadges: [],
  velmoraScore: 0,
  lastPickupText: '',
});
const noHandles = (): WalkSessionHandles => ({
  stepInterval: null,
  locationPollInterval: null,
  sensorStop: null,
  baseStep: null,
});

let state = freshState();
const handles = noHandles();
const listeners = new Set<Listener>();

function replaceState(next: WalkSessionState): WalkSessionState {
  state = next;
  for (const listener of listeners) listener(next);
  return next;
}

/** The current state, to be read only: every change makes a new one. */
export const getWalkSessionState = () => state;

export const updateWalkSessionState = (patch: Partial<WalkSessionState>) => replaceState({ ...state, ...patch });

export const resetWalkSessionState = () => replaceState(freshState());

/** Calls the listener at once and on each change. Returns the function that unsubscribes. */
export function subscribeWalkSession(listener: Listener): () => void {
  listeners.add(listener);
  listener(state);
  return () => {
    listeners.delete(listener);
  };
}

/** @public */
export const getWalkSessionHandles = () => handles;

export const setWalkSessionHandles = (patch: Partial<WalkSessionHandles>) => Object.assign(handles, patch);

/** Stops the timers and the step counter. The state stays. */
export function clearWalkSessionRuntime(): void {
  const { stepInterval, locationPollInterval, sensorStop } = handles;
  Object.assign(handles, noHandles());
  if (stepInterval) clearInterval(stepInterval);
  if (locationPollInterval) clearInterval(locationPollInterval);
  sensorStop?.();
}
