import { request } from '../core/clients/request.ts';
import { getUserToken } from '../core/session/session.ts';
import { canUseRemoteData } from '../core/sync/remote.ts';
import { logErrors } from '../shared/async.ts';
import type { Clock } from './clock.ts';
import { FallDetectionEngine } from './detection/FallDetectionEngine.ts';
import { FallSuppression } from './detection/FallSuppression.ts';
import { type FallRecord, isTestFall } from './detection/fallRecord.ts';
import { CallingModule } from './emergency/CallingModule.ts';
import { ContactChain } from './emergency/ContactChain.ts';
import { EmergencyLocator } from './emergency/EmergencyLocator.ts';
import { EmergencyRecords } from './emergency/EmergencyRecords.ts';
import { type CancelResult, EscalationScheduler } from './emergency/EscalationScheduler.ts';
import { getAcilDurumAyarlari } from './emergency/settings.ts';
import { FallAlarm } from './FallAlarm.ts';
import { traceEmergency } from './trace.ts';

const RECOVERABLE_MS = 600_000;

interface SafetyView {
  /** Brings the fall screen to the front, unless it is there. */
  showScreen(): void;
  /** A fall started no countdown, because there is nobody to call. */
  tellNoContact(fall: FallRecord): void;
}

/** The server only keeps a log, so a report is sent once and never retried. */
async function bildir(fall: FallRecord): Promise<void> {
  if ((await getUserToken()) && (await canUseRemoteData())) await request('/emergency', { method: 'POST', body: fall });
}

/** Wires the safety services together. The app has one set, in `safety.ts`. */
export function createSafety(clock: Clock, view: SafetyView) {
  const suppression = new FallSuppression(clock);
  const module = new CallingModule(clock);
  const records = new EmergencyRecords(module);
  const locator = new EmergencyLocator(clock);
  const chain = new ContactChain({ clock, records, locator, suppression });
  const scheduler = new EscalationScheduler({ clock, module, records, chain, locator, suppression });
  const alarm = new FallAlarm({ clock, records, scheduler, showScreen: view.showScreen });

  /** The time of the newest fall of this page. It goes to the scheduler directly, and needs no recovery. */
  let emittedAt = 0;

  const engine = new FallDetectionEngine(clock, suppression, async (fall) => {
    emittedAt = fall.zaman;
    void logErrors('[AcilDurumTrace] fall not reported:', bildir(fall));
    const { reason } = await scheduler.handleDetectedFallForEmergency(fall);
    traceEmergency('fall_emitted_schedule_result', { reason });
    void getAcilDurumAyarlari(); // the countdown leaves time to fetch changes made on another phone
    if (reason !== 'no_contact') return;
    view.showScreen();
    view.tellNoContact(fall);
  });

  /** The user's "I am fine": stops countdown, chain and alarm, and lets detection go on soon. */
  async function cancelPendingVerification(): Promise<CancelResult> {
    const isWaiting = (await records.waitingHelp.read()) !== null;
    const result = await scheduler.cancelActiveEscalation();
    if (result.reason === 'native_cancel_not_acknowledged') return result;
    await Promise.all([records.waitingHelp.write(null), suppression.noteUserCancelledFallCountdown()]);
    return isWaiting ? { cancelled: true, reason: 'ok' } : result;
  }

  /** Escalates a recent fall that never reached the scheduler, because the app ended just after it. */
  async function recoverEscalationAfterVerificationTimeout(): Promise<{ recovered: boolean; reason: string }> {
    const skipped = (reason: string) => ({ recovered: false, reason });
    if ((await suppression.sonDogrulamaKapanisNedeniGetir())?.reason === 'user_cancelled') {
      return skipped('user_cancelled');
    }
    if (await scheduler.getActiveEscalation()) return skipped('active_escalation_exists');
    if (await suppression.getFinalizedVerificationLock()) return skipped('finalized_lock_exists');
    const fall = await engine.sonKaydiGetir();
    const handledAt = Math.max(emittedAt, (await records.handledFall.read()) ?? 0);
    const isOpen = fall && fall.zaman > handledAt && clock.now() - fall.zaman <= RECOVERABLE_MS;
    if (!isOpen || isTestFall(fall)) return skipped('no_recent_fall');

    await suppression.setFinalizedVerificationLock(fall.zaman);
    const escalated = scheduler.handleDetectedFallForEmergency(fall, { skipCountdown: true });
    void logErrors('Verification timeout recovery acil zinciri baslatamadi', escalated).then(async (result) => {
      traceEmergency('verification_timeout_recovery_result', { reason: result?.reason });
      if (!result?.reason.startsWith('verified_fall')) await suppression.clearSuppression();
    });
    return { recovered: true, reason: 'fallback_started' };
  }

  return {
    engine,
    suppression,
    scheduler,
    records,
    locator,
    alarm,
    cancelPendingVerification,
    recoverEscalationAfterVerificationTimeout,
  };
}
