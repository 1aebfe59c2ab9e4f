import { type EmergencyCall, type EmergencyEvent, phone, type VelmoraEmergencyCall } from '../../phone/index.ts';
import { type Clock, within } from '../clock.ts';
import type { ActiveEscalation } from './escalationRules.ts';

declare module '../../phone/contract.ts' {
  interface AppEvents {
    /** "offhook": the called person answered. "idle": the call ended. */
    VelmoraEmergencyCallStateChanged: { phone: string; state: string };
  }
}

const ANSWER_WITHIN_MS = 5000;
const MATCH_WINDOW_MS = 5000;

/** The schedule and the records of a native shell's calling module. One that is missing, fails or hangs says "no". */
export class CallingModule {
  private readonly clock: Clock;

  constructor(clock: Clock) {
    this.clock = clock;
  }

  /** True when the module has taken the escalation over. */
  schedule(payload: string, { executeAt, executionId }: ActiveEscalation): Promise<boolean> {
    return this.takeOver('schedule', (module) => module.scheduleEmergencyEscalation?.(payload, executeAt, executionId));
  }

  startNow(payload: string, executionId: string): Promise<boolean> {
    return this.takeOver('start', (module) => module.startEmergencyEscalationNow?.(payload, executionId));
  }

  /** True when acknowledged. Without an id it cancels whatever it holds. */
  async cancel(executionId?: string): Promise<boolean> {
    return Boolean(await this.ask((module) => module.cancelEmergencyEscalation?.(executionId)));
  }

  lastCall(): Promise<EmergencyCall | null> {
    return this.ask(async (module) => JSON.parse((await module.getLastNativeEmergencyCall?.()) || 'null'));
  }

  lastEvent(): Promise<EmergencyEvent | null> {
    return this.ask(async (module) => JSON.parse((await module.getLastNativeEmergencyEvent?.()) || 'null'));
  }

  /** Whether the module's own chain has got as far as a call for this escalation. */
  async nativeExecutionStartedFor({ startedAt }: ActiveEscalation): Promise<boolean> {
    const call = await this.lastCall();
    if (!call || ['', 'native_chain_started'].includes(String(call.mode ?? '').trim())) return false;
    return call.triggeredAt >= startedAt - MATCH_WINDOW_MS;
  }

  private async ask<T>(question: (module: VelmoraEmergencyCall) => T | Promise<T>): Promise<T | null> {
    const module = phone.VelmoraEmergencyCall;
    return module ? within(this.clock, ANSWER_WITHIN_MS, null, () => question(module)) : null;
  }

  private async takeOver(what: string, order: (module: VelmoraEmergencyCall) => Promise<unknown> | undefined) {
    const answer = await this.ask(async (module) => {
      const ordered = order(module);
      await ordered;
      return ordered !== undefined;
    });
    if (answer === null && phone.VelmoraEmergencyCall) console.warn(`[AcilDurumTrace] native ${what} failed`);
    return answer === true;
  }
}
