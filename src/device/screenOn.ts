import { i18n, textsReady } from '../core/i18n/i18n.ts';
import { phone, type Subscription } from '../phone/index.ts';

let holders = 0;
let listening: Subscription | undefined;

function tellRefusal(): void {
  if (!phone.wakeLock.isRefused?.()) return;
  void textsReady().then(() => phone.toasts.show(i18n.t('app.phone.screenGoesDark'), 'long'));
}

/** For what stops with the screen: keeps it on, and tells the user as soon as the phone refuses to. */
export function keepScreenOn(options?: { resumes?: boolean }): () => void {
  const letScreenSleep = phone.wakeLock.hold(options);
  holders += 1;
  if (holders === 1) {
    tellRefusal();
    listening = phone.wakeLock.onChange?.(tellRefusal);
  }
  return () => {
    letScreenSleep();
    holders -= 1;
    if (holders === 0) listening?.remove();
  };
}
