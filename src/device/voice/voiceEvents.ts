import type { VoiceCategory } from './voiceSettings.ts';

/** What fills the placeholder of the same name in an event's message. */
export interface VoiceEventParams {
  goalName?: string;
  /** "500 m"; in the daily summaries kilometres with one decimal. */
  distance?: string;
  percent?: number;
  /** Steps, kilocalories, glasses, points or days, by event. */
  count?: number;
  badgeName?: string;
  level?: number;
  medicationName?: string;
  rank?: number;
  steps?: number;
  water?: number;
  intervalHours?: number;
  scheduledHour?: number;
  /** Set where the user has been notified already. */
  skipNotificationOutput?: boolean;
}

export interface VoiceEventDefinition {
  key: string;
  category: VoiceCategory;
  messageKey: string;
  /** 1 is the most urgent, 6 the least. */
  priority: number;
  /** The same message of the event is not spoken again within this time. */
  cooldownSeconds: number;
  /** "once_until_reset": the feature clears the event's memory when the figure falls again. */
  repeatPolicy: 'cooldown' | 'once_until_reset';
  obeyQuietHours: boolean;
  /** A second event within this time is the same one. */
  debounceMs?: number;
  /** Not worth saying any more after waiting this long. */
  maxQueueDelayMs: number;
  /** Passes the quiet hours and "critical only", is shown also while the app is in front, and may cut off others. */
  critical?: boolean;
}

type Rules = Partial<Pick<VoiceEventDefinition, 'repeatPolicy' | 'obeyQuietHours' | 'debounceMs' | 'critical'>>;

const event = (
  category: VoiceCategory,
  message: string,
  priority: number,
  cooldownSeconds: number,
  maxQueueDelayMs: number,
  rules: Rules = {},
): Omit<VoiceEventDefinition, 'key'> => ({
  category,
  messageKey: `voice.${message}`,
  priority,
  cooldownSeconds,
  maxQueueDelayMs,
  repeatPolicy: 'cooldown',
  obeyQuietHours: true,
  ...rules,
});

const ONCE: Rules = { repeatPolicy: 'once_until_reset' };
const AT_NIGHT_TOO: Rules = { obeyQuietHours: false };
const CRITICAL: Rules = { obeyQuietHours: false, critical: true };

const events = {
  onWalkStarted: event('activity', 'walk.started', 4, 60, 30_000, { obeyQuietHours: false, debounceMs: 1500 }),
  onDistanceMilestoneReached: event('activity', 'walk.distance_generic', 4, 45, 45_000, { debounceMs: 1200 }),
  onStepGoalReached: event('activity', 'walk.step_goal_completed', 3, 3600, 30_000, ONCE),
  onCaloriesGoalReached: event('activity', 'walk.calorie_goal_completed', 3, 3600, 30_000, ONCE),
  onWorkoutPaused: event('activity', 'walk.paused', 5, 30, 15_000),
  onWorkoutCompleted: event('activity', 'walk.completed', 3, 3600, 30_000),
  onWaterGoalStarted: event('water', 'water.goal_started', 5, 600, 60_000),
  onWaterHalfCompleted: event('water', 'water.half_completed', 4, 3600, 60_000, ONCE),
  onWaterThreeQuarterCompleted: event('water', 'water.three_quarter_completed', 4, 3600, 60_000, ONCE),
  onWaterGoalCompleted: event('water', 'water.goal_completed', 3, 3600, 20_000, ONCE),
  onWaterReminderNeeded: event('water', 'water.reminder_needed', 2, 7200, 120_000),
  onMedicationDue: event('medication', 'medication.due', 1, 300, 15_000, CRITICAL),
  onMedicationLate: event('medication', 'medication.late', 1, 900, 15_000, CRITICAL),
  onMedicationCompleted: event('medication', 'medication.completed', 3, 1800, 30_000),
  onMedicationPlanCompleted: event('medication', 'medication.plan_completed', 3, 3600, 30_000),
  onBadgeEarned: event('badge', 'badge.earned', 4, 15, 45_000),
  onLevelUp: event('badge', 'badge.level_up', 4, 120, 45_000),
  onDailyTaskCompleted: event('task', 'task.daily_completed', 4, 120, 45_000),
  onWeeklyTaskCompleted: event('task', 'task.weekly_completed', 3, 3600, 30_000),
  onStreakMaintained: event('badge', 'badge.streak_maintained', 4, 21_600, 45_000),
  onStreakAtRisk: event('badge', 'badge.streak_at_risk', 2, 21_600, 30_000, AT_NIGHT_TOO),
  onLeaderboardRankUp: event('leaderboard', 'leaderboard.rank_up', 5, 1800, 60_000),
  onLeaderboardTopThree: event('leaderboard', 'leaderboard.top_three', 5, 3600, 60_000),
  onLeaderboardFirstPlace: event('leaderboard', 'leaderboard.first_place', 5, 3600, 60_000),
  onFriendLeaderboardLeader: event('leaderboard', 'leaderboard.friend_leader', 5, 3600, 60_000),
  onMorningSummaryReady: event('summary', 'summary.morning', 2, 43_200, 300_000, AT_NIGHT_TOO),
  onEveningSummaryReady: event('summary', 'summary.evening', 2, 43_200, 300_000, AT_NIGHT_TOO),
  onInactivityDetected: event('motivation', 'motivation.inactivity', 6, 7200, 120_000),
  onGoalAlmostComplete: event('motivation', 'motivation.goal_almost_complete', 6, 1800, 90_000),
};

export type VoiceEventKey = keyof typeof events;

export const VOICE_EVENT_DEFINITIONS = Object.fromEntries(
  Object.entries(events).map(([key, row]) => [key, { key, ...row }]),
) as Record<VoiceEventKey, VoiceEventDefinition>;

/** One message on its way to being spoken. */
export interface VoiceQueueItem {
  id: string;
  eventKey: VoiceEventKey;
  message: string;
  language: string;
  priority: number;
  category: VoiceCategory;
  createdAt: number;
  maxQueueDelayMs: number;
  critical: boolean;
  params: VoiceEventParams;
}

export const VoicePriorityResolver = {
  /** The event's rules. Keys also come in with notices, so any text may be asked for. */
  getDefinition: (eventKey: string): VoiceEventDefinition | undefined =>
    Object.hasOwn(VOICE_EVENT_DEFINITIONS, eventKey) ? VOICE_EVENT_DEFINITIONS[eventKey as VoiceEventKey] : undefined,

  /** Whether the message is urgent enough to cut off the one being spoken. */
  shouldPreempt(active: VoiceQueueItem | null, incoming: VoiceQueueItem): boolean {
    if (!active || incoming.priority >= active.priority) return false;
    return incoming.critical || active.priority - incoming.priority >= 2;
  },

  shouldDropQueuedItem: (item: VoiceQueueItem, now = Date.now()): boolean =>
    now - item.createdAt > item.maxQueueDelayMs,
};
