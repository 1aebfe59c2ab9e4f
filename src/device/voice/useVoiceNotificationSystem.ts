import { useStartLater } from '../useStartLater.ts';

const load = async () => (await import('./startVoice.ts')).startVoice;

/** The spoken coach, for as long as the app runs. */
export const useVoiceNotificationSystem = () => useStartLater(2500, load);
