export type NotificationMode = 'off' | 'notification_only' | 'voice_only' | 'notification_and_voice';
export type VoiceType = 'default' | 'female' | 'male' | 'neutral';

export interface VoiceSettings {
  /** The coach's master switch. */
  enabled: boolean;
  notificationMode: NotificationMode;
  languageMode: 'app' | 'auto';
  /** 0.2 to 0.9; 0.5 is normal speed. */
  speechRate: number;
  /** 0 to 1. */
  volume: number;
  voiceType: VoiceType;
  /** Speak only while the app is in front. */
  appOpenOnly: boolean;
  criticalOnly: boolean;
  /** Speak only into headphones. */
  headphonePriority: boolean;
  quietHoursEnabled: boolean;
  /** Local times, "HH:MM". */
  quietHours: { start: string; end: string };
  categories: Record<VoiceCategory, boolean>;
  morningSummaryEnabled: boolean;
  eveningSummaryEnabled: boolean;
}

export type VoiceCategory =
  'activity' | 'water' | 'medication' | 'badge' | 'leaderboard' | 'summary' | 'motivation' | 'task';

export const DEFAULT_VOICE_SETTINGS: VoiceSettings = {
  enabled: true,
  notificationMode: 'notification_and_voice',
  languageMode: 'app',
  speechRate: 0.5,
  volume: 1,
  voiceType: 'default',
  appOpenOnly: false,
  criticalOnly: false,
  headphonePriority: false,
  quietHoursEnabled: true,
  quietHours: { start: '22:00', end: '07:00' },
  categories: {
    activity: true,
    water: true,
    medication: true,
    badge: true,
    leaderboard: true,
    summary: true,
    motivation: true,
    task: true,
  },
  morningSummaryEnabled: true,
  eveningSummaryEnabled: true,
};

const VOICE_TYPES: VoiceType[] = ['default', 'female', 'male', 'neutral'];

/** The given fields over the defaults. What `quietHours` or `categories` leaves out is the default's, too. */
export const mergeSettings = (given: Partial<VoiceSettings> | null): VoiceSettings => ({
  ...DEFAULT_VOICE_SETTINGS,
  ...given,
  voiceType: VOICE_TYPES.find((type) => type === given?.voiceType) ?? 'default',
  quietHours: { ...DEFAULT_VOICE_SETTINGS.quietHours, ...given?.quietHours },
  categories: { ...DEFAULT_VOICE_SETTINGS.categories, ...given?.categories },
});

const TIME = /^([01]\d|2[0-3]):[0-5]\d$/;

/** Whatever is no "HH:MM" counts as the default's time. */
export const normalizeQuietHours = ({ start, end }: VoiceSettings['quietHours']): VoiceSettings['quietHours'] => ({
  start: TIME.test(start) ? start : DEFAULT_VOICE_SETTINGS.quietHours.start,
  end: TIME.test(end) ? end : DEFAULT_VOICE_SETTINGS.quietHours.end,
});

const minuteOfDay = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));

/** The hours may run over midnight. With an equal start and end it is never quiet. */
export function isQuietAt({ quietHoursEnabled, quietHours }: VoiceSettings, date: Date): boolean {
  if (!quietHoursEnabled) return false;
  const hours = normalizeQuietHours(quietHours);
  const [start, end] = [minuteOfDay(hours.start), minuteOfDay(hours.end)];
  const now = date.getHours() * 60 + date.getMinutes();
  return start <= end ? start <= now && now < end : now >= start || now < end;
}

/** Tells two spoken texts apart without keeping them. */
export function hashMessage(text: string): string {
  let hash = 0;
  for (let i = 0; i < text.length; i += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) >>> 0;
  return String(hash);
}
