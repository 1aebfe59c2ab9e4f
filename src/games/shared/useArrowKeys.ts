import { useEffect, useEffectEvent } from 'react';
import { useIsInView } from './useFrameLoop.ts';

export type Direction = -1 | 0 | 1;

const DIRECTIONS: Record<string, Direction> = { ArrowLeft: -1, ArrowRight: 1 };

/** Reports the left or right arrow key when it goes down, and 0 when it is released, wherever the focus is. */
export function useArrowKeys(isEnabled: boolean, onChange: (direction: Direction) => void) {
  const isListening = useIsInView() && isEnabled;
  const report = useEffectEvent(onChange);
  useEffect(() => {
    if (!isListening) return;
    let held: Direction = 0;
    const hold = (direction: Direction) => {
      if (direction === held) return;
      held = direction;
      report(direction);
    };
    const down = (event: KeyboardEvent) => {
      const direction = DIRECTIONS[event.key];
      if (!direction || event.altKey || event.metaKey || document.querySelector('dialog[open]')) return;
      event.preventDefault();
      hold(direction);
    };
    const listeners = new AbortController();
    addEventListener('keydown', down, listeners);
    addEventListener('keyup', ({ key }) => DIRECTIONS[key] === held && hold(0), listeners);
    addEventListener('blur', () => hold(0), listeners);
    return () => {
      listeners.abort();
      hold(0);
    };
  }, [isListening]);
}
