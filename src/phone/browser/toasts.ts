import { sleep } from '../../shared/async.ts';
import type { Toasts } from '../contract.ts';
import { element } from './modal.ts';
import css from './toasts.module.css';

const SHOWN_MS = { short: 2000, long: 3500 };
const MOST_WAITING = 3;

const queue: { text: string; ms: number; again: boolean }[] = []; // the first one is on the screen

export const toasts: Toasts = {
  show(text, duration) {
    if (!text.trim()) return;
    const last = queue.at(-1);
    if (last?.text === text) {
      last.again = true; // shown twice as long, not twice, and not ten times after ten quick taps
      return;
    }
    if (queue.length > MOST_WAITING) queue.splice(1, 1);
    queue.push({ text, ms: SHOWN_MS[duration], again: false });
    if (queue.length === 1) void play();
  },
};

async function play(): Promise<void> {
  // Modern browsers are told what to say: a live region is silent under an open dialog.
  const speaks = 'ariaNotify' in document;
  const host = element('div', {
    className: css.toast,
    dir: 'auto',
    popover: 'manual',
    role: 'status',
    ariaLive: speaks ? 'off' : 'polite',
  });
  document.body.append(host);
  for (let toast = queue[0]; toast; toast = queue[0]) {
    if (host.textContent) host.hidePopover(); // only what is shown: older browsers throw
    host.showPopover(); // every time, or a dialog that opened meanwhile would cover it
    host.textContent = toast.text;
    if (speaks) (document as unknown as { ariaNotify(text: string): void }).ariaNotify(toast.text);
    await sleep(toast.ms);
    if (toast.again) await sleep(toast.ms);
    queue.shift();
  }
  host.remove();
}
