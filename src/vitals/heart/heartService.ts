import {
  getLocalHeartRates,
  type HeartRateReading,
  isValidHeartBpm,
  refreshHeartRates,
  saveHeartRates,
} from '../../core/records/body/heartRates.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { inTime } from '../../core/sync/remote.ts';
import { baslatSaglikVeriSenkronizasyonu, getHeartRate } from '../../device/health/dailySteps.ts';
import {
  clearHealthConnectCache,
  ensureHealthConnectHeartRateAccess,
  getHealthConnectStatus,
  HEALTH_CONNECT_STATUS,
  type HeartRateSample,
  hasHealthConnect,
  hasHealthConnectHeartRateAccess,
  openHealthConnectSettings,
  readHealthConnectDiagnosticSummary,
  readHealthConnectHeartRateSeries,
  readHealthConnectLatestHeartRate,
} from '../../device/health/healthConnect.ts';
import { type PermissionName, phone } from '../../phone/index.ts';
import { logErrors, withTimeout } from '../../shared/async.ts';
import { requestPermissions } from '../permissions.ts';
import { resolveHeartTrend, usableSamples, withinLastDay } from './heartRules.ts';

/** What the phone's health sources have just given. */
export interface HeartSources {
  hasHealthConnect: boolean;
  /** To the health store where there is one, else the device permissions. */
  hasAccess: boolean;
  /** Of the health store; unset while it cannot be read. */
  hasRecord?: boolean;
  /** The source's latest heart rate. Its time is unknown unless it is one of the samples. */
  latest?: { bpm: number; time?: number };
  /** The last 7 days, oldest first. */
  samples: HeartRateSample[];
}

const CHECK_TIMEOUT_MS = 1500;
const READ_TIMEOUT_MS = 2500;
const SAMPLES_SAVED = 240;
const DEVICE_PERMISSIONS: PermissionName[] = ['ACTIVITY_RECOGNITION', 'BLUETOOTH_CONNECT', 'BLUETOOTH_SCAN'];

export const requestHeartPermissions = () => requestPermissions(DEVICE_PERMISSIONS, 'Saglik izinleri alinamadi:');

async function readHealthStore(): Promise<HeartSources> {
  const hasAccess = await withTimeout(hasHealthConnectHeartRateAccess(), CHECK_TIMEOUT_MS, false);
  if (!hasAccess) return { hasHealthConnect: true, hasAccess, samples: [] };
  const [latest, series, summary] = await Promise.all([
    withTimeout(readHealthConnectLatestHeartRate(), READ_TIMEOUT_MS, 0),
    withTimeout(readHealthConnectHeartRateSeries(7), READ_TIMEOUT_MS, []),
    withTimeout(readHealthConnectDiagnosticSummary(), READ_TIMEOUT_MS, null),
  ]);
  const samples = usableSamples(series);
  const last = samples.at(-1);
  const bpm = [latest, summary?.latestHeartRate, last?.bpm].map((one) => Math.round(one ?? 0)).find(isValidHeartBpm);
  return {
    hasHealthConnect: true,
    hasAccess,
    hasRecord: bpm !== undefined || (summary?.heartSamples ?? 0) > 0,
    latest: bpm === undefined ? undefined : bpm === last?.bpm ? last : { bpm },
    samples,
  };
}

async function readFitnessSource(): Promise<HeartSources> {
  const none = { hasHealthConnect: false, hasAccess: await requestHeartPermissions(), samples: [] };
  if (!none.hasAccess) return none;
  await withTimeout(baslatSaglikVeriSenkronizasyonu(), 2000, undefined);
  const bpm = Math.round(await withTimeout(getHeartRate(), READ_TIMEOUT_MS, 0));
  return isValidHeartBpm(bpm) ? { ...none, latest: { bpm } } : none;
}

async function saveGiven(userId: string, { hasHealthConnect, latest, samples }: HeartSources): Promise<void> {
  const readings = samples.slice(-SAMPLES_SAVED).map((sample) => ({ ...sample, source: 'health_connect_sample' }));
  if (latest && latest.time === undefined) {
    // A source repeats its latest value for as long as it has no newer one: only a change is a new reading.
    const source = hasHealthConnect ? 'health_connect' : 'device';
    const before = (await getLocalHeartRates(userId)).findLast((reading) => reading.source === source);
    if (before?.bpm !== latest.bpm) readings.push({ time: Date.now(), bpm: latest.bpm, source });
  }
  if (readings.length > 0) await saveHeartRates(userId, readings);
}

/** Asks the health sources and the server, and stores what is new. */
export async function loadHeartRate(userId: string): Promise<HeartSources> {
  const isSameUser = sameUserSince();
  const fromServer = inTime(refreshHeartRates(userId));
  clearHealthConnectCache();
  const isPresent = await withTimeout(hasHealthConnect(), CHECK_TIMEOUT_MS, false);
  const sources = await (isPresent ? readHealthStore() : readFitnessSource());
  if (isSameUser())
    await logErrors('Nabiz verisi gosterildi ama yerel kayit tamamlanamadi.', saveGiven(userId, sources));
  await fromServer;
  return sources;
}

function statusKeyOf(sources: HeartSources | undefined, isFromSource: boolean, hasStored: boolean): string {
  if (isFromSource) return 'heartWatch.connectedHint';
  if (hasStored) return 'heartWatch.cachedDataHint';
  if (!phone.VelmoraHealthConnect) return 'app.heart.noHealthStore';
  if (!sources) return 'heartWatch.permissionChecking';
  if (!sources.hasAccess) {
    return sources.hasHealthConnect ? 'heartWatch.healthConnectPermissionDenied' : 'heartWatch.permissionDenied';
  }
  return sources.hasHealthConnect ? 'heartWatch.noDataHintHealthConnect' : 'heartWatch.noDataHint';
}

/** What to show of the stored readings and, once they have answered, of the sources. */
export function describeHeart(stored: HeartRateReading[], sources: HeartSources | undefined, now: number) {
  const newest = withinLastDay(stored, now).at(-1);
  const isStoreRead = sources?.hasHealthConnect && sources.hasAccess;
  // A watch may not have measured since the camera did.
  const isOvertaken = newest && sources?.latest?.time !== undefined && newest.time > sources.latest.time;
  const latest = isOvertaken ? undefined : sources?.latest;
  return {
    current: latest ?? newest,
    statusKey: statusKeyOf(sources, latest !== undefined, newest !== undefined),
    ...resolveHeartTrend(isStoreRead ? sources.samples : null, stored, now),
    /** The ranges are built from these. A sample that is in both lists changes no range. */
    rangeSamples: [...stored, ...(sources?.samples ?? [])],
  };
}

export type ConnectionOutcome = 'granted' | 'updateRequired' | 'storeRefused' | 'settingsNotOpened' | 'deviceRefused';

/** Asks for whatever access is missing. */
export async function prepareHeartConnection(): Promise<ConnectionOutcome> {
  const status = phone.os === 'android' ? await getHealthConnectStatus() : 0;
  if (status === HEALTH_CONNECT_STATUS.updateRequired) {
    await ensureHealthConnectHeartRateAccess(); // opens the setup
    return 'updateRequired';
  }
  if (status !== HEALTH_CONNECT_STATUS.available)
    return (await requestHeartPermissions()) ? 'granted' : 'deviceRefused';
  if (await logErrors('[KalpAtisTakip] no access:', ensureHealthConnectHeartRateAccess())) return 'granted';
  return (await openHealthConnectSettings()) ? 'storeRefused' : 'settingsNotOpened';
}
