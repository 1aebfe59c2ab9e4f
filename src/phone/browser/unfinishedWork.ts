import { sleep } from '../../shared/async.ts';
import { listen } from './listen.ts';

/** Each tab holds this lock as `shared` while a reload would lose something there. A closed tab lets go by itself. */
const LOCK = 'velmora-unfinished-work';
const LOOK_AGAIN_MS = 1000;
const TEXT_FIELD = 'textarea, input:not([type=range], [type=checkbox], [type=radio], [type=file], [type=color])';

const holders = new Set<unknown>();
let letGo: (() => void) | undefined;

function settle(): void {
  if (holders.size > 0 === (letGo !== undefined)) return;
  if (letGo) {
    letGo();
    letGo = undefined;
    return;
  }
  const held = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void navigator.locks?.request(LOCK, { mode: 'shared' }, () => held);
}

/** Keeps every tab from being reloaded for a new version, until the function returned is called. */
export function holdReloads(): () => void {
  const holder = Symbol();
  holders.add(holder);
  settle();
  return () => {
    holders.delete(holder);
    settle();
  };
}

const isUnsent = (field: HTMLInputElement) => field.isConnected && field.value.trim() !== '';

/** From its first letter a text field holds reloads, until it is empty or its screen has closed. */
export const followTyping = () =>
  listen(globalThis.document, ['input'], async ({ target }) => {
    const field = target as HTMLInputElement;
    if (holders.has(field) || !field.matches?.(TEXT_FIELD)) return;
    holders.add(field);
    settle();
    while (isUnsent(field)) await sleep(LOOK_AGAIN_MS);
    holders.delete(field);
    settle();
  });

/** Does the work while no tab has anything to lose, and none can begin to. Resolves with false if one has. */
export async function ifNothingIsOpen(work: () => Promise<void>): Promise<boolean> {
  if (holders.size > 0) return false;
  if (!navigator.locks) return work().then(() => true); // not a secure page: its tabs know nothing of each other
  return navigator.locks.request(LOCK, { ifAvailable: true }, async (lock) => {
    if (lock) await work();
    return lock !== null;
  });
}

export async function untilNothingIsOpen(): Promise<void> {
  while (!(await ifNothingIsOpen(async () => {}))) await sleep(LOOK_AGAIN_MS);
}
