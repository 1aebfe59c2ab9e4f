import { formatTime } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import type { Clock } from '../clock.ts';
import { secondsUntil } from '../emergency/escalationRules.ts';
import type { FallDetectionEngine } from './FallDetectionEngine.ts';
import type { FallSuppression } from './FallSuppression.ts';

const CHECK_MS = 500;
/** Counted in checks, not by the clock: a page that was frozen has had no chance to get samples. */
const CHECKS_UNTIL_SILENT = 10;

export interface DetectionStatus {
  /** "silent": switched on, but the sensor gives nothing. */
  state: 'off' | 'starting' | 'paused' | 'watching' | 'silent';
  pausedSeconds: number;
  /** The last time that the page was hidden while detection was on. */
  gap?: { from: number; to: number };
}

export const describeGap = ({ from, to }: { from: number; to: number }) =>
  i18n.t('app.safety.notWatched', { from: formatTime(from), to: formatTime(to) });

/** Checks that a detector that is "on" gets samples, and warns the user when it did not. */
export class DetectionWatch {
  private status: DetectionStatus = { state: 'off', pausedSeconds: 0 };
  private gap: DetectionStatus['gap'];
  private hiddenAt: number | undefined;
  private seenSamples = 0;
  private silentChecks = 0;
  private stopChecking: (() => void) | undefined;
  private readonly listeners = new Set<() => void>();
  private readonly clock: Clock;
  private readonly engine: FallDetectionEngine;
  private readonly suppression: FallSuppression;

  constructor(clock: Clock, engine: FallDetectionEngine, suppression: FallSuppression) {
    this.clock = clock;
    this.engine = engine;
    this.suppression = suppression;
    engine.aktiflikDinle((isOn) => this.follow(isOn));
    phone.appState.onChange((state) => this.noteVisibility(state === 'active'));
  }

  getStatus = () => this.status;

  subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  /** Waits for the first sample, at most 5 s. */
  isWatching = async (): Promise<boolean> => {
    while (this.status.state === 'starting') {
      await this.clock.sleep(50);
      this.publish();
    }
    return this.status.state === 'paused' || this.status.state === 'watching';
  };

  private follow(isOn: boolean): void {
    if (isOn) {
      this.stopChecking ??= this.clock.every(CHECK_MS, () => this.check());
    } else {
      this.stopChecking?.();
      this.stopChecking = undefined;
      this.gap = undefined;
      this.silentChecks = 0;
    }
    this.publish();
  }

  private noteVisibility(isVisible: boolean): void {
    const from = this.hiddenAt;
    const stopsWhenHidden = this.engine.aktifMi() && phone.motion?.onlyWhileOpen;
    this.hiddenAt = !isVisible && stopsWhenHidden ? (from ?? this.clock.now()) : undefined;
    if (!isVisible || from === undefined || !stopsWhenHidden) return;
    this.gap = { from, to: this.clock.now() };
    phone.toasts.show(describeGap(this.gap), 'long');
    this.publish();
  }

  private check(): void {
    const { sampleCount } = this.engine;
    if (sampleCount > 0 && sampleCount !== this.seenSamples) this.silentChecks = 0;
    else if (this.hiddenAt === undefined) this.silentChecks += 1;
    this.seenSamples = sampleCount;
    const wasSilent = this.status.state === 'silent';
    this.publish();
    if (!wasSilent && this.status.state === 'silent') phone.toasts.show(i18n.t('app.safety.sensorSilent'), 'long');
  }

  private publish(): void {
    const pausedSeconds = secondsUntil(this.suppression.suppressedUntil, this.clock.now());
    const status = { state: this.stateNow(pausedSeconds), pausedSeconds, gap: this.gap };
    if (JSON.stringify(status) === JSON.stringify(this.status)) return;
    this.status = status;
    for (const listener of [...this.listeners]) listener();
  }

  private stateNow(pausedSeconds: number): DetectionStatus['state'] {
    if (!this.engine.aktifMi()) return 'off';
    if (this.silentChecks >= CHECKS_UNTIL_SILENT) return 'silent';
    if (this.engine.sampleCount === 0) return 'starting';
    return pausedSeconds > 0 ? 'paused' : 'watching';
  }
}
