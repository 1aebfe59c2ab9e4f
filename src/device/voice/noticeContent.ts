import type { VoiceEventParams } from './voiceEvents.ts';

/** What a notice that reaches the app may carry for the coach. Each part is a record, or the JSON text of one. */
export interface VoiceNotificationPayload {
  data?: unknown;
  userInfo?: unknown;
}

export interface NoticeContent {
  eventKey?: string;
  /** Spoken at once when there is no event, else in place of the event's own text. */
  message: string;
  params: VoiceEventParams;
}

type Fields = Record<string, unknown>;

function readRecord(value: unknown): Fields {
  if (typeof value !== 'string') return typeof value === 'object' && value !== null ? (value as Fields) : {};
  try {
    return readRecord(JSON.parse(value) as object);
  } catch {
    return {};
  }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** Notices also come from outside: only plain values are taken over, and `data` goes before `userInfo`. */
export function readNotice({ data, userInfo }: VoiceNotificationPayload): NoticeContent {
  const fields = { ...readRecord(userInfo), ...readRecord(data) };
  const params = typeof fields.voiceParams === 'string' ? readRecord(fields.voiceParams) : {};
  return {
    eventKey: textOf(fields.voiceEventKey) || undefined,
    message: textOf(fields.voiceMessage),
    params: Object.fromEntries(
      Object.entries(params).filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value)),
    ),
  };
}
