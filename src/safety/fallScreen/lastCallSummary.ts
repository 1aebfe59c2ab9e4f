import type { EmergencyCall, EmergencyEvent } from '../../phone/index.ts';
import { PLAIN_FALL } from '../detection/fallRecord.ts';

const MATCH_WITHIN_MS = 180_000;

/** Each has a text under `app.safety.callMode`. */
const CALL_MODES = [
  'direct',
  'dialer',
  'waiting',
  'permission_denied',
  'call_failed',
  'direct_timeout',
  'direct_unobserved',
  'direct_unmatched_after_offhook',
  'direct_idle_conservative_stop',
  'direct_no_answer_after_ring',
  'direct_active_timeout',
  'direct_zero_duration_conservative_stop',
  'direct_no_log_conservative_stop',
  'direct_long_call_conservative_stop',
  'native_chain_started',
];
const SMS_MODES = ['direct', 'compose', 'waiting', 'permission_denied', 'send_failed', 'timeout', 'native_unavailable'];
const STOP_REASONS = [
  'answered_by_contact',
  'call_state_unavailable_stopped_after_first_call',
  'no_answer',
  'cancelled_by_user',
  'call_conservative_stop',
  'waiting_for_tap',
  'opened_by_tap',
  'calls_failed',
];

const translateEmergencyCallMode = (mode?: string) =>
  mode ? `app.safety.callMode.${CALL_MODES.includes(mode) ? mode : 'other'}` : undefined;

function translateEmergencySmsMode(modes?: string) {
  // After a retry ("send_failed->direct") the last attempt counts.
  const mode = modes?.split('->').at(-1)?.replace('delivered', 'direct');
  return mode ? `app.safety.smsMode.${SMS_MODES.includes(mode) ? mode : 'other'}` : undefined;
}

const translateEmergencyStopReason = (reason = '') =>
  STOP_REASONS.includes(reason) ? `app.safety.stopReason.${reason}` : undefined;

/** The rows of the last call. The event adds to them only when it belongs to that call. */
export function buildLastCallSummary(call: EmergencyCall | null, event: EmergencyEvent | null) {
  const phone = call?.phone?.trim();
  if (!call || !phone) return null;
  const parts = (call.mode ?? '').split(' + ').map((part) => part.trim());
  const ended = event && 'executedAt' in event ? event : undefined;
  const delay = (ended?.executedAt ?? 0) - call.triggeredAt;
  const own = ended?.contacts?.find((contact) => contact.phone.trim() === phone);
  const isMatch = delay >= 0 && delay <= MATCH_WITHIN_MS && (own !== undefined || ended?.answeredBy?.trim() === phone);
  const [match, entry] = isMatch ? [ended, own] : [];
  const callMode = parts.find((part) => !part.startsWith('sms:') && part !== 'answered');
  const smsMode = parts.find((part) => part.startsWith('sms:'))?.slice('sms:'.length);
  return {
    phone,
    at: call.triggeredAt || undefined,
    // The message goes to the first contact, also when the last call went to another.
    smsKey: translateEmergencySmsMode(entry?.smsMode || smsMode || match?.contacts?.[0]?.smsMode),
    callKey: translateEmergencyCallMode(entry?.callMode || callMode),
    answeredBy: match && (match.answeredBy || (parts.includes('answered') ? phone : undefined)),
    outcomeKey: translateEmergencyStopReason(match?.stopReason),
    trigger: call.reason && call.reason !== PLAIN_FALL ? call.reason : undefined,
  };
}

export type LastCallSummary = ReturnType<typeof buildLastCallSummary>;
