import { useStartLater } from '../useStartLater.ts';

const loadNotices = async () => (await import('./receiveNotices.ts')).receiveNotices;
const loadPush = async () => (await import('./startPush.ts')).startPush;

/**
 * Notices, pushes and reminders, for as long as the app runs. What was planned may fall due at any moment; the rest is
 * for whoever has entered the app, and begins with a question that nobody wants to answer before knowing it.
 */
export function usePushKontrol(hasEntered: boolean): void {
  useStartLater(1500, loadNotices);
  useStartLater(1500, loadPush, hasEntered);
}
