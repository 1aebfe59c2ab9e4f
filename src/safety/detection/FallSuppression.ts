import {
  EXIT_NOTE_KEY,
  FINALIZED_LOCK_KEY,
  REARM_STATE_KEY,
  SUPPRESSED_UNTIL_KEY,
} from '../../core/records/safety/keys.ts';
import { getWalkSessionState, type WalkSessionState } from '../../core/walk/walkSession.ts';
import type { Clock } from '../clock.ts';
import { keptValue } from '../keptValue.ts';

const SHORTEST_MS = 1000;
const AFTER_CANCEL_MS = 12_000;
const LONGEST_AT_START_MS = 45_000;
const REARM_MS = 8000;
const REARM_STEPS = 6;
const REARM_METERS = 6;
const EXIT_NOTE_MS = 120_000;
const LOCK_MS = 180_000;
/** The detector asks 60 times a second, and only another tab's lock has to be read. */
const LOCK_READ_INTERVAL_MS = 1000;

type Walk = Pick<WalkSessionState, 'tracking' | 'startedAt' | 'adimSayisi' | 'mesafe'>;

/** The walk as it stood when the user cancelled a countdown. */
interface UserCancelRearmState extends Walk {
  cancelledAt: number;
}

interface VerificationExitNote {
  reason: string;
  at: number;
}

interface FinalizedVerificationLock {
  triggerAt: number;
  lockedAt: number;
  expiresAt: number;
  reason: 'escalation_started';
}

/** Whether detection may go on after a cancel: after 8 s in any case, sooner when the user walks on. */
function hasMeaningfulWalkResume(atCancel: UserCancelRearmState, walk: Walk, now: number): boolean {
  const age = now - atCancel.cancelledAt;
  if (!(age >= 0 && age < REARM_MS)) return true;
  if (!atCancel.tracking || !walk.tracking) return false;
  if (atCancel.startedAt && walk.startedAt && atCancel.startedAt !== walk.startedAt) return true;
  return walk.adimSayisi - atCancel.adimSayisi >= REARM_STEPS || walk.mesafe - atCancel.mesafe >= REARM_METERS;
}

/** Decides when detection pauses: after switching on, around an escalation and after a cancel. */
export class FallSuppression {
  /** Epoch ms. */
  suppressedUntil = 0;
  private rearmState: UserCancelRearmState | null = null;
  private lockReadAt = 0;
  private isReadingLock = false;
  /** Counts the changes, so that a read which began before one does not undo it. */
  private version = 0;
  private readonly storedEnd = keptValue<number>(SUPPRESSED_UNTIL_KEY);
  private readonly storedRearm = keptValue<UserCancelRearmState>(REARM_STATE_KEY);
  private readonly exitNote = keptValue<VerificationExitNote>(EXIT_NOTE_KEY);
  private readonly lock = keptValue<FinalizedVerificationLock>(FINALIZED_LOCK_KEY);
  private readonly clock: Clock;

  constructor(clock: Clock) {
    this.clock = clock;
  }

  /** Why the detector must skip this sample, if it must. */
  refusal(now: number): string | undefined {
    if (this.suppressedUntil > now) return 'candidate_suppressed_by_cooldown_window';
    // On a busy phone a read can take longer than the interval, and a cancel would have to wait for all of them.
    if (!this.isReadingLock && Math.abs(now - this.lockReadAt) >= LOCK_READ_INTERVAL_MS) void this.followLock(now);
    return this.ensureUserCancelRearmed(now) ? undefined : 'candidate_suppressed_waiting_walk_resume';
  }

  /** Replaces a later end too. Returns the new end. */
  async suppressFallDetectionFor(ms: number): Promise<number> {
    const end = this.clock.now() + Math.max(SHORTEST_MS, ms);
    await this.setEnd(end);
    return end;
  }

  async clearSuppression(): Promise<void> {
    await Promise.all([this.setEnd(0), this.setRearmState(null), this.clearFinalizedVerificationLock()]);
  }

  /** Loads the stored state when detection is switched on. */
  async loadSuppressedUntil(): Promise<void> {
    const { version } = this;
    const [end, rearmState] = await Promise.all([this.storedEnd.read(), this.storedRearm.read()]);
    if (version !== this.version) return;
    this.rearmState = rearmState;
    await this.setEnd(Math.min(Number(end) || 0, this.clock.now() + LONGEST_AT_START_MS));
  }

  async noteUserCancelledFallCountdown(ms = AFTER_CANCEL_MS): Promise<void> {
    const { tracking, startedAt, adimSayisi, mesafe } = getWalkSessionState();
    await Promise.all([
      this.suppressFallDetectionFor(ms),
      this.setRearmState({ tracking, startedAt, adimSayisi, mesafe, cancelledAt: this.clock.now() }),
      this.exitNote.write({ reason: 'user_cancelled', at: this.clock.now() }),
      this.clearFinalizedVerificationLock(),
    ]);
  }

  /** How the last countdown was left, for two minutes. */
  async sonDogrulamaKapanisNedeniGetir(): Promise<VerificationExitNote | null> {
    const note = await this.exitNote.read();
    if (!note || this.clock.now() - note.at <= EXIT_NOTE_MS) return note;
    await this.clearVerificationExitNote();
    return null;
  }

  async clearVerificationExitNote(): Promise<void> {
    await this.exitNote.write(null);
  }

  async getFinalizedVerificationLock(): Promise<FinalizedVerificationLock | null> {
    const lock = await this.lock.read();
    if (!lock || lock.expiresAt > this.clock.now()) return lock;
    await this.clearFinalizedVerificationLock();
    return null;
  }

  /** Keeps a second recovery, also in another tab, from escalating the same fall. */
  async setFinalizedVerificationLock(triggerAt: number): Promise<void> {
    const lockedAt = this.clock.now();
    const expiresAt = lockedAt + LOCK_MS;
    await this.lock.write({ triggerAt, lockedAt, expiresAt, reason: 'escalation_started' });
    await this.setEnd(Math.max(this.suppressedUntil, expiresAt));
  }

  async clearFinalizedVerificationLock(): Promise<void> {
    await this.lock.write(null);
  }

  private async followLock(now: number): Promise<void> {
    this.lockReadAt = now;
    this.isReadingLock = true;
    const { version } = this;
    const lock = await this.getFinalizedVerificationLock();
    this.isReadingLock = false;
    if (lock && version === this.version) this.suppressedUntil = Math.max(this.suppressedUntil, lock.expiresAt);
  }

  private ensureUserCancelRearmed(now: number): boolean {
    if (!this.rearmState) return true;
    if (!hasMeaningfulWalkResume(this.rearmState, getWalkSessionState(), now)) return false;
    void this.setRearmState(null);
    return true;
  }

  private setEnd(end: number) {
    this.version += 1;
    this.suppressedUntil = end;
    return this.storedEnd.write(end || null);
  }

  private setRearmState(state: UserCancelRearmState | null) {
    this.rearmState = state;
    return this.storedRearm.write(state);
  }
}
