import { withTimeout } from '../../shared/async.ts';
import type { Notice, Notifications } from '../contract.ts';
import { noticeOptions, type Occasion } from './noticeOptions.ts';
import { findRegistration, openedNotices, workerRegistration } from './worker.ts';

type Composer = Parameters<NonNullable<Notifications['setComposer']>>[0];

export async function showNotice(notice: Notice, occasion: Occasion = notice): Promise<void> {
  const userInfo = notice.userInfo ?? {};
  const options = noticeOptions(notice.title, notice.message, userInfo, occasion);
  const registration = await workerRegistration();
  if (registration) return registration.showNotification(notice.title, options);
  new Notification(notice.title, options).onclick = () => {
    window.focus();
    openedNotices.put(userInfo);
  };
}

export async function closeNotices(isOver = (_notice: Notification) => true): Promise<void> {
  const shown = await (await findRegistration())?.getNotifications();
  for (const notice of shown ?? []) if (isOver(notice)) notice.close();
}

let composer: Composer | undefined;
let composerIsThere: () => void;
const composerWait = new Promise<void>((resolve) => {
  composerIsThere = resolve;
});

export function setComposer(write: Composer): void {
  composer = write;
  composerIsThere();
}

/** The composer's text, null without one. Right after a start the composer may not be set yet. */
export async function composeNotice(id: string): ReturnType<Composer> {
  if (!composer) await withTimeout(composerWait, 10_000, null);
  try {
    return (await composer?.(id)) ?? null;
  } catch (error) {
    console.warn('[Notices] The stored text stays:', error);
    return null;
  }
}
