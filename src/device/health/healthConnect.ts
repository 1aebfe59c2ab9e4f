import { getBusinessDayKey, getNextBusinessBoundary } from '../../core/day/businessDay.ts';
import { phone, type SleepSession, type VelmoraHealthConnect } from '../../phone/index.ts';
import { withTimeout } from '../../shared/async.ts';
import type { DayKey } from '../../shared/days.ts';
import { toAmount } from '../../shared/numbers.ts';
import {
  type HealthConnectDiagnosticSummary,
  type HeartRateSample,
  toDiagnosticSummary,
  toHeartRate,
  toHeartRateSeries,
  toSleepSessions,
} from './healthAnswers.ts';
import {
  estimateSleepScore,
  type HealthConnectSleepSummary,
  NO_SLEEP,
  resolveHealthConnectLatestSleepSummary,
} from './sleepSummary.ts';

export type { HealthConnectDiagnosticSummary, HeartRateSample } from './healthAnswers.ts';
export {
  type HealthConnectSleepSummary,
  resolveHealthConnectLatestSleepSummary,
  summarizeHealthConnectSleepSessions,
} from './sleepSummary.ts';

// All access to the phone's health store. Reads never reject: what cannot be read is 0, false or empty.

export type HealthConnectSleepSession = SleepSession;

/** The day's figures of the health store in one record. */
export interface HealthConnectBundle {
  summary: {
    available: boolean;
    stepAccess: boolean;
    heartAccess: boolean;
    sleepAccess: boolean;
    todaySteps: number;
    latestHeartRate: number;
  } & HealthConnectSleepSummary;
  /** The last 7 days, oldest first. */
  heartSeries: HeartRateSample[];
  latestHeartRate: number;
}

/** `getHealthConnectStatus` answers 0 where there is no health store at all. */
export const HEALTH_CONNECT_STATUS = { unavailable: 1, updateRequired: 2, available: 3 } as const;

const MINUTE_MS = 60_000;
const READ_TIMEOUT_MS = 2500;
const TIMED_OUT = Symbol('timed out');

interface Read<T> {
  key: string;
  keptMs: number;
  /** Answered when nothing can be read. */
  none: T;
  /** For the warning, in its words. */
  what: string;
  /** Undefined when the module lacks the method. */
  ask(store: VelmoraHealthConnect): Promise<unknown> | undefined;
  toValue(answer: unknown): T;
}

const getModule = () => (phone.os === 'android' ? phone.VelmoraHealthConnect : undefined);

let cache = new Map<string, { value: unknown; expiresAt: number }>();

/** Makes the next reads ask the phone: after a permission was granted, or where only fresh figures will do. */
export function clearHealthConnectCache(): void {
  cache = new Map(); // a read that is under way fills the old one
}

/** A health store may never answer, and no screen may wait for it that long. */
export async function inReadTime<T>(answer: Promise<T>, none: T): Promise<T> {
  const given = await withTimeout(answer, READ_TIMEOUT_MS, TIMED_OUT);
  if (given !== TIMED_OUT) return given;
  console.warn('[Health] the health store has not answered.');
  return none;
}

async function read<T>({ key, keptMs, none, what, ask, toValue }: Read<T>): Promise<T> {
  const kept = cache;
  const found = kept.get(key);
  if (found && found.expiresAt > Date.now()) return found.value as T;
  // The steps of today are not those of tomorrow.
  const expiresAt = Math.min(Date.now() + keptMs, getNextBusinessBoundary().getTime());
  try {
    const module = getModule();
    const asked = module && ask(module);
    if (!asked) return none;
    const answer = asked.then((given) => {
      const value = toValue(given);
      kept.set(key, { value, expiresAt }); // also a late one, for the next read
      return value;
    });
    return await inReadTime(answer, none);
  } catch (error) {
    console.warn(`Health Connect ${what} okunamadi:`, error);
    return none;
  }
}

export const getHealthConnectStatus = () =>
  read({
    key: 'status',
    keptMs: MINUTE_MS / 2,
    none: 0,
    what: 'durumu',
    ask: (store) => store.getSdkStatus?.(),
    toValue: toAmount,
  });

export const hasHealthConnect = async () => (await getHealthConnectStatus()) === HEALTH_CONNECT_STATUS.available;

const access = (key: string, what: string, ask: Read<boolean>['ask']) => () =>
  read({ key: `perm:${key}`, keptMs: MINUTE_MS, none: false, what, ask, toValue: Boolean });

/** @public */
export const hasHealthConnectAllAccess = access('all', 'tum izinler', (store) => store.hasAllPermissions?.());
export const hasHealthConnectStepAccess = access('steps', 'adim izni', (store) => store.hasStepPermission?.());
export const hasHealthConnectHeartRateAccess = access('heart', 'nabiz izni', (store) =>
  store.hasHeartRatePermission?.(),
);
export const hasHealthConnectSleepAccess = access('sleep', 'uyku izni', (store) => store.hasSleepPermission?.());

const figure =
  (key: string, what: string, ask: Read<number>['ask'], keptMs = MINUTE_MS, toValue = toAmount) =>
  () =>
    read({ key: `data:${key}`, keptMs, none: 0, what, ask, toValue });

export const readHealthConnectTodaySteps = figure('steps', 'adim verisi', (store) => store.readTodaySteps?.());
export const readHealthConnectLatestHeartRate = figure(
  'heart-latest',
  'nabiz verisi',
  (store) => store.readLatestHeartRate?.(),
  MINUTE_MS,
  toHeartRate,
);
/** @public */
export const readHealthConnectLatestHeightCm = figure(
  'height',
  'boy verisi',
  (store) => store.readLatestHeightCm?.(),
  5 * MINUTE_MS,
);
/** @public */
export const readHealthConnectLatestWeightKg = figure(
  'weight',
  'kilo verisi',
  (store) => store.readLatestWeightKg?.(),
  5 * MINUTE_MS,
);
/** @public */
export const readHealthConnectTodayDistanceMeters = figure('distance', 'mesafe verisi', (store) =>
  store.readTodayDistanceMeters?.(),
);
/** @public */
export const readHealthConnectTodayHydrationMilliLiters = figure('hydration', 'su verisi', (store) =>
  store.readTodayHydrationMilliLiters?.(),
);
/** @public */
export const readHealthConnectTodayTotalCalories = figure('calories', 'kalori verisi', (store) =>
  store.readTodayTotalCalories?.(),
);

export const readHealthConnectRecentSleepSessions = (days: number) =>
  read<HealthConnectSleepSession[]>({
    key: `data:sleep:${days}`,
    keptMs: MINUTE_MS,
    none: [],
    what: 'uyku verisi',
    ask: (store) => store.readRecentSleepSessions?.(days),
    toValue: toSleepSessions,
  });

/** Oldest first. */
export const readHealthConnectHeartRateSeries = (days: number) =>
  read<HeartRateSample[]>({
    key: `data:heart-series:${days}`,
    keptMs: MINUTE_MS,
    none: [],
    what: 'nabiz seri verisi',
    ask: (store) => store.readRecentHeartRateSamples?.(days),
    toValue: toHeartRateSeries,
  });

export const readHealthConnectDiagnosticSummary = () =>
  read<HealthConnectDiagnosticSummary>({
    key: 'data:diagnostic-summary',
    keptMs: MINUTE_MS / 4,
    none: { status: 0, available: false },
    what: 'ozet verisi',
    ask: (store) => store.readDiagnosticSummary?.(),
    toValue: toDiagnosticSummary,
  });

type Check = 'hasAllPermissions' | 'hasStepPermission' | 'hasHeartRatePermission' | 'hasSleepPermission';
type Request = 'requestAllAccess' | 'requestStepsAccess' | 'requestHeartRateAccess' | 'requestSleepAccess';

/** Asks the user when the permission is missing. Clear the cache before reading what has just been granted. */
const ensureAccess = (check: Check, request: Request) => async (): Promise<boolean> => {
  const store = getModule();
  if (!store?.[check] || !store[request]) return false;
  const status = await getHealthConnectStatus();
  if (status === HEALTH_CONNECT_STATUS.updateRequired) await store.openSetup?.();
  if (status !== HEALTH_CONNECT_STATUS.available) return false;
  return (await inReadTime(store[check](), false)) || store[request]();
};

/** @public */
export const ensureHealthConnectAllAccess = ensureAccess('hasAllPermissions', 'requestAllAccess');
/** @public */
export const ensureHealthConnectStepAccess = ensureAccess('hasStepPermission', 'requestStepsAccess');
export const ensureHealthConnectHeartRateAccess = ensureAccess('hasHeartRatePermission', 'requestHeartRateAccess');
/** @public */
export const ensureHealthConnectSleepAccess = ensureAccess('hasSleepPermission', 'requestSleepAccess');

/** False when the settings did not open. */
export async function openHealthConnectSettings(): Promise<boolean> {
  try {
    return (await getModule()?.openSettings?.()) ?? false;
  } catch (error) {
    console.warn('Health Connect ayarlari acilamadi:', error);
    return false;
  }
}

const EMPTY_BUNDLE: HealthConnectBundle = {
  summary: {
    available: false,
    stepAccess: false,
    heartAccess: false,
    sleepAccess: false,
    todaySteps: 0,
    latestHeartRate: 0,
    ...NO_SLEEP,
  },
  heartSeries: [],
  latestHeartRate: 0,
};

const isEmpty = ({ summary, heartSeries }: HealthConnectBundle) =>
  summary.todaySteps + summary.latestHeartRate + summary.sleepHours + heartSeries.length === 0;

async function readBundle(): Promise<HealthConnectBundle> {
  const [stepAccess, heartAccess, sleepAccess] = await Promise.all([
    hasHealthConnectStepAccess(),
    hasHealthConnectHeartRateAccess(),
    hasHealthConnectSleepAccess(),
  ]);
  const [todaySteps, heartRate, sessions, overview, heartSeries] = await Promise.all([
    stepAccess ? readHealthConnectTodaySteps() : 0,
    heartAccess ? readHealthConnectLatestHeartRate() : 0,
    sleepAccess ? readHealthConnectRecentSleepSessions(7) : [],
    readHealthConnectDiagnosticSummary(),
    heartAccess ? readHealthConnectHeartRateSeries(7) : [],
  ]);
  const sleep = resolveHealthConnectLatestSleepSummary(sessions, overview);
  // A night that only the overview knows is scored by its length alone.
  if (sessions.length === 0 && sleep.sleepScore !== null) {
    sleep.sleepScore = estimateSleepScore(sleep.latestSleepDurationMinutes);
  }
  const latestHeartRate = Math.max(heartRate, heartSeries.at(-1)?.bpm ?? 0, overview.latestHeartRate ?? 0);
  return {
    summary: { available: true, stepAccess, heartAccess, sleepAccess, todaySteps, latestHeartRate, ...sleep },
    heartSeries,
    latestHeartRate,
  };
}

let lastBundle: { bundle: HealthConnectBundle; dayKey: DayKey; expiresAt: number } | null = null;

/**
 * Everything at once, kept for a minute. A moment in which the health store answers nothing changes nothing.
 * @public
 */
export async function readHealthConnectBundle(force = false): Promise<HealthConnectBundle> {
  const now = Date.now();
  const dayKey = getBusinessDayKey(now);
  const previous = lastBundle?.dayKey === dayKey ? lastBundle : null;
  if (!force && previous && previous.expiresAt > now) return previous.bundle;
  if (force) for (const key of ['heart-latest', 'diagnostic-summary', 'heart-series:7']) cache.delete(`data:${key}`);

  let bundle = EMPTY_BUNDLE;
  if (await hasHealthConnect()) {
    bundle = await readBundle();
    if (previous?.bundle.summary.available && isEmpty(bundle)) bundle = previous.bundle;
  }
  lastBundle = { bundle, dayKey, expiresAt: now + MINUTE_MS };
  return bundle;
}
