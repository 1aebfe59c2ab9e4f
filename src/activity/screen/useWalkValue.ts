import { useSyncExternalStore } from 'react';
import { getWalkSessionState, subscribeWalkSession, type WalkSessionState } from '../../core/clients/walkSession.ts';
import { figuresOf, type WalkGoal } from '../walk/walkFigures.ts';

/**
 * Reads one value of the walk, and renders the component again only when it changes: the walk itself changes with every
 * step. `read` returns a primitive or a part of the state.
 */
export const useWalkValue = <Value>(read: (walk: WalkSessionState) => Value): Value =>
  useSyncExternalStore(subscribeWalkSession, () => read(getWalkSessionState()));

/** The figures that change with every step. */
export const useLiveFigures = (goal: WalkGoal) =>
  figuresOf(
    useWalkValue((walk) => walk),
    goal,
  );
