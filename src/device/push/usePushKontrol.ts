import { useStartLater } from '../useStartLater.ts';

const load = async () => (await import('./startPush.ts')).startPush;

/** Notices, pushes and reminders, for as long as the app runs. */
export const usePushKontrol = () => useStartLater(1500, load);
