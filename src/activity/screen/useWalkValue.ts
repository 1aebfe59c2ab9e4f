import { useSyncExternalStore } from 'react';
import { getWalkSessionState, subscribeWalkSession, type WalkSessionState } from '../../core/walk/walkSession.ts';

/**
 * Reads one value of the walk, and renders the component again only when it changes: the walk itself changes with every
 * step. `read` returns a primitive or a part of the state.
 */
export const useWalkValue = <Value>(read: (walk: WalkSessionState) => Value): Value =>
  useSyncExternalStore(subscribeWalkSession, () => read(getWalkSessionState()));

/** A text that changes during the walk. Only it is rendered again, not what stands around it. */
export const WalkText = ({ read }: { read: (walk: WalkSessionState) => string }) => useWalkValue(read);
