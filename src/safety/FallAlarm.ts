import { i18n, textsReady } from '../core/i18n/i18n.ts';
import { ACTIVE_ESCALATION_KEY, WAITING_HELP_KEY } from '../core/records/safety/keys.ts';
import { setAlarmOn } from '../device/alarmOnly.ts';
import { playAlarmSound } from '../device/gameSound.ts';
import { phone } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';
import type { Clock } from './clock.ts';
import type { EmergencyRecords } from './emergency/EmergencyRecords.ts';
import type { EscalationScheduler } from './emergency/EscalationScheduler.ts';
import type { ActiveEscalation, WaitingHelp } from './emergency/escalationRules.ts';
import { hasCallingModule } from './emergency/permissions.ts';

const BEAT_MS = 900;
const VIBRATION_MS = 500;

/** What the user has to see right now. */
export type FallAlert =
  { stage: 'countdown' | 'calling'; escalation: ActiveEscalation } | { stage: 'waiting'; help: WaitingHelp };

interface Parts {
  clock: Clock;
  records: EmergencyRecords;
  scheduler: EscalationScheduler;
  /** Brings the fall screen to the front, unless it is there. */
  showScreen: () => void;
}

/** Silent during a call: the contact has to hear the user. */
function isLoud(alert: FallAlert): boolean {
  if (alert.stage === 'waiting') return !alert.help.isTapped;
  return alert.stage === 'countdown' || (!hasCallingModule() && alert.escalation.scheduler === 'js');
}

const loadVoice = async () => (await import('../device/voice/VoiceNotificationService.ts')).VoiceNotificationService;

async function announce(isStillOn: () => boolean): Promise<void> {
  const [voice] = await Promise.all([loadVoice(), textsReady()]);
  if (isStillOn()) await voice.playAlarmMessage(i18n.t('fallDetection.pendingVerificationVoice'));
}

/** Sounds, vibrates and keeps the fall screen lit and in front, for as long as there is an alert. */
export class FallAlarm {
  private alert: FallAlert | undefined;
  private release: (() => void) | undefined;
  private reading: Promise<unknown> = Promise.resolve();
  private nextReading: Promise<void> | undefined;
  private readonly listeners = new Set<() => void>();
  private readonly parts: Parts;

  constructor(parts: Parts) {
    this.parts = parts;
  }

  /** Follows this page's changes. Another tab's are seen at the next beat or `refresh`. */
  follow() {
    const keys = [ACTIVE_ESCALATION_KEY, WAITING_HELP_KEY];
    return phone.events.on('ve_safety_change', (key) => keys.includes(key) && this.refresh());
  }

  getAlert = () => this.alert;

  subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  /** Resolves when the alert is as stored now. A read under way may have missed the latest change, so another follows. */
  refresh(): Promise<void> {
    this.nextReading ??= this.reading.then(async () => {
      this.nextReading = undefined;
      this.reading = logErrors('[AcilDurumTrace] alert not read:', this.update());
      await this.reading;
    });
    return this.nextReading;
  }

  private async update(): Promise<void> {
    const alert = await this.readAlert();
    if (JSON.stringify(alert) === JSON.stringify(this.alert)) return;
    const before = this.alert;
    this.alert = alert;
    if (alert?.stage === 'countdown' && before?.stage !== 'countdown') {
      const announced = announce(() => this.alert?.stage === 'countdown');
      void logErrors('[AcilDurumTrace] not announced:', announced);
    }
    if (alert) this.begin();
    else this.end();
    for (const listener of [...this.listeners]) listener();
  }

  private async readAlert(): Promise<FallAlert | undefined> {
    const { records, scheduler, clock } = this.parts;
    const escalation = await records.readPending();
    if (escalation) {
      scheduler.ensureEscalationWatchdog(); // after a reload nothing else may ask for the escalation
      return { stage: clock.now() < escalation.executeAt ? 'countdown' : 'calling', escalation };
    }
    const help = await records.waitingHelp.read();
    return help?.trigger && help.contacts?.length > 0 ? { stage: 'waiting', help } : undefined;
  }

  private begin(): void {
    if (this.release) return;
    setAlarmOn(true);
    const letScreenSleep = phone.wakeLock.hold();
    const stopBeating = this.parts.clock.every(BEAT_MS, () => {
      void this.refresh();
      this.beat();
    });
    this.release = () => {
      stopBeating();
      letScreenSleep();
    };
    this.beat();
  }

  private end(): void {
    this.release?.();
    this.release = undefined;
    setAlarmOn(false);
    void logErrors(
      '[AcilDurumTrace] voice not released:',
      loadVoice().then((voice) => voice.endAlarm()),
    );
  }

  private beat(): void {
    if (!this.alert) return;
    if (isLoud(this.alert)) {
      void playAlarmSound();
      phone.vibrator?.vibrate(VIBRATION_MS);
    }
    this.parts.showScreen();
  }
}
