import type { Events } from '../contract.ts';

/** Events travel as window events, so that a native shell reports with `dispatchEvent`. */
const target: EventTarget = globalThis.window ?? new EventTarget();

export const events: Events = {
  emit: (name, payload) => void target.dispatchEvent(new CustomEvent(name, { detail: payload })),
  on<T>(name: string, listener: (payload: T) => void) {
    const heard = (event: Event) => listener((event as CustomEvent<T>).detail);
    target.addEventListener(name, heard);
    return { remove: () => target.removeEventListener(name, heard) };
  },
};
