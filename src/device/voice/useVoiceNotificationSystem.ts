import { useStartLater } from '../useStartLater.ts';

const load = async () => (await import('./startVoice.ts')).startVoice;

/** The spoken coach, for as long as the app runs. Its summaries are for whoever has entered the app. */
export const useVoiceNotificationSystem = (hasEntered: boolean) => useStartLater(2500, load, hasEntered);
