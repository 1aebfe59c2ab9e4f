import { useStartLater } from '../useStartLater.ts';

const load = async () => (await import('./startPush.ts')).startPush;

/**
 * Notices, pushes and reminders, for as long as the app runs. They begin with a question, which nobody wants to answer
 * before knowing the app: so they wait until the user has entered it.
 */
export const usePushKontrol = (hasEntered: boolean) => useStartLater(1500, load, hasEntered);
