export { ReminderEngine } from './ReminderEngine.ts';
export { VoiceNotificationService } from './VoiceNotificationService.ts';
export { VoiceSettingsManager } from './VoiceSettingsManager.ts';
export { VoiceAdminContentService } from './voiceMessages.ts';
export {
  ActivityCoachVoiceModule,
  BadgeVoiceModule,
  DailySummaryVoiceModule,
  LeaderboardVoiceModule,
  MedicationVoiceModule,
  WaterVoiceModule,
} from './voiceModules.ts';
