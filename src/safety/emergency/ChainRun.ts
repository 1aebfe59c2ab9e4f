import { phone } from '../../phone/index.ts';
import { type Clock, within } from '../clock.ts';
import { matchesEmergencyCallPhone } from './contactRules.ts';
import { callLink, whatsAppLink } from './message.ts';
import { requestCallPermission, requestSmsPermission } from './permissions.ts';

const CANCEL_POLL_MS = 200;
/** Somebody who lies unconscious answers no permission dialog. */
const PERMISSION_WAIT_MS = 8000;
const MODULE_WAIT_MS = 20_000;
const SMS_RETRY_MS = 1500;
const ANSWER_WAIT_MS = 12_000;

export class EmergencyExecutionCancelledError extends Error {
  override name = 'EmergencyExecutionCancelledError';
  readonly executionId: string;

  constructor(executionId: string) {
    super(`Emergency execution cancelled: ${executionId}`);
    this.executionId = executionId;
  }
}

/** The single steps of one run through a calling module. Each has a timeout, and throws once the run is cancelled. */
export class ChainRun {
  private readonly clock: Clock;
  private readonly executionId: string;
  private readonly isCancelled: () => Promise<boolean>;

  constructor(clock: Clock, executionId: string, isCancelled: () => Promise<boolean>) {
    this.clock = clock;
    this.executionId = executionId;
    this.isCancelled = isCancelled;
  }

  async throwIfExecutionCancelled(): Promise<void> {
    if (await this.isCancelled()) throw new EmergencyExecutionCancelledError(this.executionId);
  }

  /** Does the work unless the run is cancelled. Returns `fallback` when it fails or times out. */
  async step<T, F>(ms: number, fallback: F, work: () => T | Promise<T>): Promise<T | F> {
    await this.throwIfExecutionCancelled();
    const result = within(this.clock, ms, fallback, work).then((value) => ({ value }));
    for (;;) {
      const done = await Promise.race([result, this.clock.sleep(CANCEL_POLL_MS)]);
      await this.throwIfExecutionCancelled();
      if (done) return done.value;
    }
  }

  waitUnlessExecutionCancelled(ms: number): Promise<void> {
    return this.step(ms, undefined, () => this.clock.sleep(ms));
  }

  /** Sends with one retry, which has the newest text. Returns the mode to record. */
  async smsGonder(number: string, text: () => string): Promise<string> {
    const module = phone.VelmoraEmergencyCall;
    if (!module?.sendSms || !(await this.step(PERMISSION_WAIT_MS, false, requestSmsPermission))) {
      return 'native_unavailable';
    }
    const attempt = async () => {
      const answer = await this.step(MODULE_WAIT_MS, false, () => module.sendSms?.(number, text()));
      const { sent, mode } = answer && typeof answer === 'object' ? answer : { sent: answer, mode: '' };
      return { sent, mode: mode || (sent ? 'direct' : 'send_failed') };
    };
    const first = await attempt();
    if (first.sent && !['send_failed', 'timeout'].includes(first.mode)) return first.mode;
    await this.waitUnlessExecutionCancelled(SMS_RETRY_MS);
    const { mode } = await attempt();
    return mode === 'delivered' ? mode : `${first.mode}->${mode}`;
  }

  /** Calls, or opens the dialler without the permission. `wasAnswered` waits for the outcome. */
  async araAcilKontak(number: string, speakerOn: boolean, canSeeAnswer: boolean) {
    const module = phone.VelmoraEmergencyCall;
    const isDirect = module?.callNumber && (await this.step(PERMISSION_WAIT_MS, false, requestCallPermission));
    // Before the call: its state may change while it is being placed.
    const answer = canSeeAnswer ? this.waitForCallAnswer(number) : Promise.resolve(false);
    const mode = await this.step(MODULE_WAIT_MS, 'call_failed', async () => {
      await (isDirect ? module.callNumber?.(number, speakerOn) : phone.links.open(callLink(number)));
      return isDirect ? 'direct' : 'dialer';
    });
    return { mode, wasAnswered: async () => mode !== 'call_failed' && this.step(ANSWER_WAIT_MS, false, () => answer) };
  }

  acWhatsAppHazirMesaj(number: string, text: string): Promise<boolean> {
    const link = whatsAppLink(number, text);
    return this.step(PERMISSION_WAIT_MS, false, async () => {
      if (!(await phone.links.canOpen(link))) return false;
      await phone.links.open(link);
      return true;
    });
  }

  private waitForCallAnswer(number: string): Promise<boolean> {
    const { promise, resolve } = Promise.withResolvers<boolean>();
    const listener = phone.events.on('VelmoraEmergencyCallStateChanged', (line) => {
      if (!matchesEmergencyCallPhone(String(line?.phone), number)) return;
      if (line.state === 'offhook' || line.state === 'idle') resolve(line.state === 'offhook');
    });
    return within(this.clock, ANSWER_WAIT_MS, false, () => promise).finally(() => listener.remove());
  }
}
