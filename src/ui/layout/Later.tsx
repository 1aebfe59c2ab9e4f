import { type ReactNode, useDeferredValue } from 'react';

/**
 * Renders its children right after what stands before them, in small steps: a long screen shows its beginning at once and
 * answers to taps while the rest grows. Put one inside another to have them follow each other.
 */
export function Later({ children }: { children: ReactNode }) {
  return useDeferredValue(true, false) && children;
}
