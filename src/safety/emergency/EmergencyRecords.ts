import {
  ACTIVE_ESCALATION_KEY,
  CANCELLED_EXECUTION_KEY,
  HANDLED_FALL_KEY,
  LAST_CALL_KEY,
  LAST_EVENT_KEY,
  WAITING_HELP_KEY,
} from '../../core/records/safety/keys.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import type { EmergencyCall, EmergencyEvent } from '../../phone/index.ts';
import { keptValue, ownedValue } from '../keptValue.ts';
import type { CallingModule } from './CallingModule.ts';
import { matchesEmergencyCallPhone } from './contactRules.ts';
import { type ActiveEscalation, toActiveEscalation, type WaitingHelp } from './escalationRules.ts';
import { getEmergencySettingsForExecution } from './settings.ts';

const timeOf = (event: EmergencyEvent | null) =>
  (event && ('executedAt' in event ? event.executedAt : event.cancelledAt)) || 0;

/** What scheduler, chain and screen share about escalations. Nothing here rejects. */
export class EmergencyRecords {
  readonly lastCall = ownedValue<EmergencyCall>(LAST_CALL_KEY);
  readonly lastEvent = ownedValue<EmergencyEvent>(LAST_EVENT_KEY);
  readonly waitingHelp = keptValue<WaitingHelp>(WAITING_HELP_KEY);
  /** The time of the newest fall that the scheduler has dealt with. */
  readonly handledFall = keptValue<number>(HANDLED_FALL_KEY);
  private readonly pending = keptValue<ActiveEscalation>(ACTIVE_ESCALATION_KEY);
  private readonly cancelMark = keptValue<{ executionId: string; cancelledAt: number }>(CANCELLED_EXECUTION_KEY);
  private readonly cancelledIds = new Set<string>();
  private readonly module: CallingModule;

  constructor(module: CallingModule) {
    this.module = module;
  }

  async readPending(): Promise<ActiveEscalation | null> {
    const escalation = toActiveEscalation(await this.pending.read());
    // One that names nobody is the current user's.
    return escalation && { ...escalation, userId: escalation.userId ?? (await getCurrentUser()).id };
  }

  async setActiveEscalation(escalation: ActiveEscalation): Promise<void> {
    await this.pending.write(escalation);
  }

  /** Changes this escalation, or clears it with null. One that has taken its place is left alone. */
  async changePending(executionId: string, fields: Partial<ActiveEscalation> | null): Promise<void> {
    await this.pending.update((stored) => {
      const escalation = toActiveEscalation(stored);
      return escalation?.executionId === executionId ? fields && { ...escalation, ...fields } : stored;
    });
  }

  async markExecutionCancelled(executionId: string, cancelledAt: number): Promise<void> {
    this.cancelledIds.add(executionId);
    await this.cancelMark.write({ executionId, cancelledAt });
  }

  /** The stored mark tells of a cancel in another tab or before a reload. */
  async isExecutionCancelled(executionId: string): Promise<boolean> {
    if ((await this.cancelMark.read())?.executionId === executionId) this.cancelledIds.add(executionId);
    return this.cancelledIds.has(executionId);
  }

  /** The current user's newest call, made by the app or by the calling module. */
  async getirSonAcilArama(): Promise<EmergencyCall | null> {
    const { id } = await getCurrentUser();
    const [own, native] = await Promise.all([this.lastCall.read(id), this.module.lastCall()]);
    if (!native || (native.triggeredAt || 0) < (own?.triggeredAt || 0)) return own;
    // The module's record names no owner: the number tells whose it is.
    const { contacts } = await getEmergencySettingsForExecution(id);
    return contacts.some(({ phone }) => matchesEmergencyCallPhone(phone, native.phone ?? '')) ? native : own;
  }

  async getirSonAcilOlay(): Promise<EmergencyEvent | null> {
    const [own, native] = await Promise.all([this.lastEvent.read(), this.module.lastEvent()]);
    return native && timeOf(native) >= timeOf(own) ? native : own;
  }
}
