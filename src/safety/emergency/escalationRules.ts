import type { EmergencyContact } from '../../core/records/safety/emergencyRules.ts';
import type { EmergencyPayload } from '../../phone/index.ts';
import type { FallRecord } from '../detection/fallRecord.ts';
import type { DetectionMode } from '../detection/thresholds.ts';
import { contactsToCall, type ResolvedSettings } from './contactRules.ts';
import type { EmergencyLocation } from './EmergencyLocator.ts';

export const UNNAMED_OWNER = 'Velmora kullanicisi';

export interface EmergencyTrigger extends FallRecord {
  ownerName: string;
}

/** What was done for one contact. A mode of "waiting" means that a button waits for a tap. */
export interface ContactEntry {
  phone: string;
  callMode: string;
  smsMode?: string;
  whatsappOpened: boolean;
  answered: boolean;
}

/** The one countdown. It stays stored until its chain has ended. */
export interface ActiveEscalation {
  executionId: string;
  /** Epoch ms, like `executeAt`. */
  startedAt: number;
  executeAt: number;
  trigger: EmergencyTrigger;
  /** Who holds the schedule: the calling module or this app. */
  scheduler: 'native' | 'js';
  /** Whose contacts are called. */
  userId: string;
  /** How often the chain was begun, and how far it came: a reload goes on from there. */
  tries?: number;
  progress?: ContactEntry[];
}

/** An escalation that reached nobody, and now waits on the screen for a tap. */
export interface WaitingHelp {
  userId: string;
  trigger: EmergencyTrigger;
  location: EmergencyLocation | null;
  contacts: EmergencyContact[];
  /** The alarm sounds until then. */
  isTapped: boolean;
}

/** A record is accepted only with a trigger and both times. */
export function toActiveEscalation(stored: Partial<ActiveEscalation> | null): ActiveEscalation | null {
  if (!stored?.trigger || !stored.startedAt || !stored.executeAt) return null;
  return {
    ...(stored as ActiveEscalation),
    executionId: stored.executionId || `legacy_${stored.startedAt}`,
    scheduler: stored.scheduler === 'js' ? 'js' : 'native',
  };
}

export const createEmergencyExecutionId = (zaman: number, now: number) =>
  `emg_${Math.max(0, zaman || 0)}_${now}_${Math.random().toString(36).slice(2, 10)}`;

export const secondsUntil = (time: number, now: number) => Math.max(0, Math.ceil((time - now) / 1000));

/** How long detection pauses after the due time, and after a finished chain. */
export const getFallSuppressionDurations = (mode: DetectionMode) =>
  mode === 'activity' ? { postCountdownMs: 12_000, finalMs: 30_000 } : { postCountdownMs: 45_000, finalMs: 180_000 };

export function buildNativeEmergencyPayload(settings: ResolvedSettings, trigger: EmergencyTrigger): string {
  const contacts = contactsToCall(settings).map(({ name, phone, allowLocation, allowSms, allowWhatsApp }) => ({
    name,
    phone,
    allowLocation,
    allowSms,
    allowWhatsApp,
  }));
  const { countdownSeconds, speakerOnCall } = settings;
  return JSON.stringify({ contacts, countdownSeconds, speakerOnCall, trigger } satisfies EmergencyPayload);
}

/** The `mode` of a call record: "direct + sms:direct + answered". */
export const joinModes = ({ callMode, smsMode, answered }: ContactEntry) =>
  [callMode, smsMode && `sms:${smsMode}`, answered && 'answered'].filter(Boolean).join(' + ');
