import { DEMO_GOAL_COPIES } from '../../session/purge.ts';
import { declareKey, declareUserKey } from '../../store/declarations.ts';

/** Of the phone, or of the session, which hands over or removes them itself. They tell nothing else about a person. */
const OF_THE_PHONE = [
  'user-info',
  'user-token',
  'userToken',
  'userId',
  'userEmail',
  'userName',
  'VE_REAL_SESSION_CLEANUP_V3',
  'VE_VALUES_OWNER',
  'VE_TAKE_OVER',
  'VE_DEMO_LEFT',
  've_session_ended',
  've_session_closed',
  've_account_deleted',
  've_web_sign_in',
  've-push-installation-id',
  'waterStatusShared:phone',
  'appLang',
  'manualLanguageSelection',
  'VE_VOICE_ADMIN_TEMPLATES',
  'VE_DAILY_TASKS',
  'saglikli_gida_quiz_sorular_v1',
  'saglikli_gida_quiz_gidalar_v1',
  ...DEMO_GOAL_COPIES,
  'VE_DEMO_PROFILE_EMERGENCY_SETTINGS',
  '@ve_emergency_settings_v2',
  '@ve_emergency_contacts_cache_v1',
] as const;

/** These hold a value for each language or each user; who they belong to shows in the rest of the key. */
const PREFIXES = [
  've_catalogue:',
  'googleTranslateFallback:',
  'damaged:',
  'VE_SET_ASIDE:',
  'voice_last_leaderboard_rank_',
  'push_day_breath_monthly_low_',
] as const;

/** Settings and day marks of whoever uses the phone. */
const OF_THE_USER = [
  'userAvatar',
  'userAvatarEmoji',
  'userUsername',
  'userCountry',
  'VE_TODAY_STEPS',
  'VE_TODAY_STEPS_DATE',
  'VE_TODAY_STEPS_USER',
  'VE_TODAY_STEPS_ARCHIVE',
  'VE_VOICE_SETTINGS',
  'VE_VOICE_SPOKEN_CACHE',
  'waterTargetLiters',
  'waterReminderIntervalHours',
  'waterReminderStartHour',
  'waterHiddenBeverages:day',
  'push_last_bmi_dusuk',
  'push_last_bmi_normal',
  'push_last_bmi_yuksek',
  'push_day_water_midday_below_half',
  'push_day_calorie_75_no_steps',
] as const;

type Named = (typeof OF_THE_PHONE)[number] | `${(typeof PREFIXES)[number]}${string}` | (typeof OF_THE_USER)[number];
declare module '../../../phone/contract.ts' {
  interface NamedKeys extends Record<Named, true> {}
}

for (const key of OF_THE_PHONE) declareKey({ key, atAccountChange: 'keep' });
for (const prefix of PREFIXES) declareUserKey(prefix, { adoptsDemo: false });
for (const key of OF_THE_USER) declareKey({ key, atAccountChange: 'setAside' });
