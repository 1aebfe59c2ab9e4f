import type { Events } from '../contract.ts';
import { listen } from './listen.ts';

/** Events travel as window events, so that a native shell reports with `dispatchEvent`. */
const target: EventTarget = globalThis.window ?? new EventTarget();

export const events: Events = {
  emit: (name, ...[payload]) => void target.dispatchEvent(new CustomEvent(name, { detail: payload })),
  on: (name, listener) =>
    // an event without a payload carries null, which a listener's default values would not replace
    listen(target, [name], (event) => listener((event as CustomEvent).detail ?? undefined)),
};
