import { LAST_FALL_KEY } from '../../core/records/safety/keys.ts';
import { keepScreenOn } from '../../device/screenOn.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { takeTurns } from '../../phone/memoryStore.ts';
import { logErrors } from '../../shared/async.ts';
import type { Clock } from '../clock.ts';
import { ownedValue } from '../keptValue.ts';
import { traceDetection } from '../trace.ts';
import { type DetectorEvent, FallDetector, type Vector } from './FallDetector.ts';
import type { FallSuppression } from './FallSuppression.ts';
import { createKayit, DETECTED_FALL, type FallRecord, TEST_FALL } from './fallRecord.ts';
import { loadSensitivityPreference, NOT_STORED, readMode, storeMode, storeSensitivity } from './storedDetection.ts';
import {
  DEFAULT_SENSITIVITY,
  type DetectionMode,
  getRuntimeSensitivityConfig,
  normalizeSensitivity,
} from './thresholds.ts';

/** Shorter than the sensors' own pace, so every event arrives. An impact lasts only a few of them. */
const SENSOR_INTERVAL_MS = 10;
const AFTER_EMIT_MS = 5000;
const SUPPRESSED_LOG_INTERVAL_MS = 1500;
/** Putting the phone into a pocket or bag can look like a fall. */
export const PUT_AWAY_MS = 15_000;
const TEST_ACCELERATION = 22.4;

type Activity = Exclude<DetectionMode, 'manual'>;

function listenerSet<Values extends unknown[]>() {
  const listeners = new Set<(...values: Values) => void>();
  return {
    add(listener: (...values: Values) => void): Subscription {
      listeners.add(listener);
      return { remove: () => void listeners.delete(listener) };
    },
    tell(...values: Values): void {
      for (const listener of [...listeners]) {
        try {
          listener(...values);
        } catch (error) {
          console.warn('[DusmeTrace] listener failed:', error);
        }
      }
    },
  };
}

/** Feeds the motion sensors to the detector and reports falls. One for the whole app. */
export class FallDetectionEngine {
  /** Accelerometer samples since it was switched on; 0 again after a sensor error. */
  sampleCount = 0;
  source: DetectionMode = 'manual';
  /** Who wants detection on. The newest one sets the mode. */
  private holders: DetectionMode[] = [];
  /** As this page has last read or written it; null when nothing was stored. */
  private storedMode: DetectionMode | null = null;
  private sensitivity = DEFAULT_SENSITIVITY;
  private config = getRuntimeSensitivityConfig('manual', DEFAULT_SENSITIVITY);
  /** Defined while running. */
  private release: (() => void) | undefined;
  private lastEmitAt = -Infinity;
  private lastSuppressedLogAt = 0;
  private readonly lastFall = ownedValue<FallRecord>(LAST_FALL_KEY);
  private readonly falls = listenerSet<[FallRecord]>();
  private readonly activity = listenerSet<[isActive: boolean, mode: DetectionMode]>();
  private readonly turns = takeTurns();
  private readonly clock: Clock;
  private readonly suppression: FallSuppression;
  private readonly handOver: (fall: FallRecord) => Promise<unknown>;

  constructor(clock: Clock, suppression: FallSuppression, handOver: (fall: FallRecord) => Promise<unknown>) {
    this.clock = clock;
    this.suppression = suppression;
    this.handOver = handOver;
  }

  /** Switches detection on, or changes its mode. Rejects when the phone has no motion sensor. */
  start = ({ persist = true, source = 'manual' }: { persist?: boolean; source?: DetectionMode } = {}) =>
    this.inTurn(async () => {
      await this.hold(source);
      this.activity.tell(true, source);
      if (persist) await this.storeHolder();
    });

  stop = () =>
    this.inTurn(async () => {
      this.switchOff();
      await this.storeHolder();
    });

  /** Off, but stored as on: the user has signed out, and finds it on again after the next sign-in. */
  pause = () =>
    this.inTurn(async () => {
      this.switchOff();
      this.storedMode = null;
    });

  /**
   * Follows what another tab, or an earlier page, has stored. Only a change counts, since a full phone stores nothing. A
   * walk or a game is the other page's own: here detection runs as if switched on by hand, if it `canHelp`, and the stored
   * mode stays. Resolves with whether that has switched it on or off; rejects when the phone has no motion sensor.
   */
  followStored = (canHelp: () => Promise<boolean>) =>
    this.inTurn(async () => {
      const mode = await readMode();
      if (mode === undefined || mode === this.storedMode) return false;
      this.storedMode = mode;
      if (this.aktifMi() === (mode !== null)) return false;
      if (!mode) {
        this.switchOff();
        return true;
      }
      if (mode !== 'manual' && !(await canHelp())) return false;
      await this.hold('manual');
      this.activity.tell(true, 'manual');
      return true;
    });

  /** Goes on for somebody who has signed in meanwhile, with their sensitivity. */
  handOn = () =>
    this.inTurn(async () => {
      this.configure(this.source, await loadSensitivityPreference());
      await this.storeHolder();
    });

  /**
   * Arms detection for a walk or the jump game, until `aktiviteBitti`. Resolves with true when that switched it on,
   * false when it was running. Rejects when the phone has no motion sensor.
   */
  aktiviteIcinOtomatikBaslat = (mode: Activity = 'activity') =>
    this.inTurn(async () => {
      const wasRunning = this.aktifMi();
      if (mode === 'activity' || !wasRunning) await this.suppression.suppressFallDetectionFor(PUT_AWAY_MS);
      await this.hold(mode);
      if (wasRunning) this.trace(`${mode}_mode_promoted`);
      else this.activity.tell(true, mode);
      await this.storeHolder();
      return !wasRunning;
    });

  /**
   * Returns the detector to its former mode. What the activity itself has switched on goes on as if switched on by hand, if
   * it `canHelp`. Resolves with false when the activity had not armed it. A countdown goes on.
   */
  aktiviteBitti = (mode: Activity = 'activity', canHelp = async () => true) =>
    this.inTurn(async () => {
      if (!this.holders.includes(mode)) return false;
      const others = this.holders.filter((holder) => holder !== mode);
      this.holders = others.length === 0 && (await canHelp()) ? ['manual'] : others;
      const next = this.holders.at(-1);
      if (next) this.configure(next, this.sensitivity);
      else this.switchOff();
      await this.storeHolder();
      return true;
    });

  aktifMi = () => this.release !== undefined;
  baglan = (listener: (fall: FallRecord) => void) => this.falls.add(listener);
  aktiflikDinle = (listener: (isActive: boolean, mode: DetectionMode) => void) => this.activity.add(listener);
  sonKaydiGetir = () => this.lastFall.read();

  /** Starts a real countdown, whether detection is on or not. */
  testDusmesiTetikle = () => this.emit(createKayit(this.clock.now(), TEST_ACCELERATION, TEST_FALL));

  getSensitivitySnapshot = () => this.sensitivity;

  /** A running detector uses it from its next sample. */
  setSensitivityPreference = async (value: number | string) => {
    this.configure(this.source, normalizeSensitivity(value));
    await storeSensitivity(this.sensitivity);
    return this.sensitivity;
  };

  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    return this.turns('engine', work);
  }

  private configure(source: DetectionMode, sensitivity: number): void {
    this.source = source;
    this.sensitivity = sensitivity;
    this.config = getRuntimeSensitivityConfig(source, sensitivity);
  }

  private async hold(mode: DetectionMode): Promise<void> {
    if (this.aktifMi()) this.configure(mode, this.sensitivity);
    else await this.switchOn(mode);
    this.holders = [...this.holders.filter((holder) => holder !== mode), mode];
  }

  /** Stores the holder that lasts longest: the next start of the app takes it up. */
  private async storeHolder(): Promise<void> {
    const byDuration = ['manual', 'activity', 'jump'] as const;
    const mode = byDuration.find((holder) => this.holders.includes(holder)) ?? null;
    const stored = storeMode(mode).then(() => {
      this.storedMode = mode;
    });
    await logErrors(NOT_STORED, stored);
  }

  private async switchOn(mode: DetectionMode): Promise<void> {
    const [sensitivity] = await Promise.all([loadSensitivityPreference(), this.suppression.loadSuppressedUntil()]);
    if (!phone.motion) throw new Error('No motion sensor');
    this.configure(mode, sensitivity);
    this.sampleCount = 0;
    const detector = new FallDetector();
    const accelerometer = phone.motion.subscribe(
      'accelerometer',
      SENSOR_INTERVAL_MS,
      (sample) => this.handleAccelerometer(detector, sample),
      (error) => {
        this.sampleCount = 0;
        console.warn('Dusme algilama ivmeolcer hatasi', error);
      },
    );
    const gyroscope = subscribeToGyroscope(detector);
    // A browser gives no samples once the screen is off.
    const letScreenSleep = keepScreenOn({ resumes: true });
    this.release = () => {
      accelerometer.remove();
      gyroscope?.remove();
      letScreenSleep();
    };
    this.trace('sensor_started');
  }

  private switchOff(): void {
    this.release?.();
    this.release = undefined;
    this.holders = [];
    this.configure('manual', this.sensitivity);
    this.activity.tell(false, 'manual');
  }

  private handleAccelerometer(detector: FallDetector, sample: Vector): void {
    const now = this.clock.now();
    this.sampleCount += 1;
    detector.addAccelerometer(sample, now, this.config);
    if (Math.abs(now - this.lastEmitAt) < AFTER_EMIT_MS) return;
    const refusal = this.suppression.refusal(now);
    if (refusal) {
      detector.resetCandidate();
      this.logSuppressedCandidate(refusal, now);
      return;
    }
    const event = detector.evaluate(now, this.config);
    if (!event) return;
    this.trace(event.name, event);
    if (event.name !== 'fall_confirmed') return;
    if (this.source === 'activity') void this.suppression.clearVerificationExitNote();
    void this.emit(createKayit(now, event.acc, DETECTED_FALL));
  }

  /** Never rejects. */
  private async emit(fall: FallRecord): Promise<void> {
    this.lastEmitAt = this.clock.now();
    const stored = this.lastFall.write(fall);
    this.falls.tell(fall);
    await this.handOver(fall).catch((error) => console.warn('Acil arama tetiklenemedi', error));
    await stored;
  }

  private trace(name: string, event?: DetectorEvent): void {
    const figures = `acc=${event?.acc.toFixed(2) ?? '-'} gyro=${event?.gyro.toFixed(2) ?? '-'}`;
    const times = `candidateMs=${event?.candidateMs ?? 0} stillnessMs=${event?.stillnessMs ?? 0}`;
    const thresholds = `thresholds=${JSON.stringify(this.config)}`;
    traceDetection(`${name} src=${this.source} sens=${this.sensitivity} ${figures} ${times} ${thresholds}`);
  }

  private logSuppressedCandidate(name: string, now: number): void {
    if (now - this.lastSuppressedLogAt < SUPPRESSED_LOG_INTERVAL_MS) return;
    this.lastSuppressedLogAt = now;
    const { suppressedUntil } = this.suppression;
    traceDetection(`${name} ${JSON.stringify({ now, suppressedUntil, source: this.source })}`);
  }
}

/** Many cheap phones have none, and falls are found without it. */
function subscribeToGyroscope(detector: FallDetector): Subscription | undefined {
  const fail = (error: unknown) => {
    detector.addGyroscope({ x: 0, y: 0, z: 0 }); // or its last reading could rule out stillness for good
    console.warn('Dusme algilama jiroskop hatasi', error);
  };
  try {
    return phone.motion?.subscribe('gyroscope', SENSOR_INTERVAL_MS, (sample) => detector.addGyroscope(sample), fail);
  } catch (error) {
    fail(error);
    return undefined;
  }
}
