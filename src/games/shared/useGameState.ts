import { useCallback, useRef, useState } from 'react';

/** State that frames and taps both change. `change` works on the latest value, rendered or not, and returns the new one. */
export function useGameState<State>(initial: () => State) {
  const [state, setState] = useState(initial);
  const latest = useRef(state);
  const change = useCallback((next: (state: State) => State) => {
    latest.current = next(latest.current);
    setState(latest.current);
    return latest.current;
  }, []);
  return [state, change] as const;
}
