import { getWalkSessionState, type WalkSessionState } from '../../core/walk/walkSession.ts';
import { DEMO_LOCAL_STORAGE_USER_ID } from '../../shared/demoUser.ts';
import type { PlannedWalkRoute } from '../route/plannedRoute.ts';
import { figuresOf, toGoal, type WalkGoal } from './walkFigures.ts';
import type { EndedWalk } from './walkRecord.ts';

/** The part of a walk's state that no other room reads. The rest is `WalkSessionState`. */
export interface WalkDetails {
  /** Whose walk it is. Another tab may have changed the user since. */
  userId: string;
  goal: WalkGoal;
  /** Epoch ms of the last pause, or the last poll with a position or a visible page. */
  lastActiveAt: number;
  /** The page was closed in the middle of the walk: unlike a pause, what was walked meanwhile counts at the resume. */
  wasInterrupted: boolean;
  /** Another tab tracks this walk; here it is only shown. */
  isElsewhere: boolean;
  /** The stored walk as this page has last read or written it. */
  storedText: string | null;
  /** With the distance that it was asked for: it may not be that of the walk any more. Read it with `plannedRouteFor`. */
  plannedRoute: (PlannedWalkRoute & { targetKm: number }) | null;
  isPreparingRoute: boolean;
  /** Why distance is not being counted right now. */
  signalProblem: 'lost' | 'approximate' | 'jump' | null;
  /** How long the walk has been without a position: behind another app, or without a signal. */
  unseenMs: number;
  /** The points of the latest award, while it is shown. */
  scoreDelta: number;
  /** A start or a completion is under way; neither may overlap the other. */
  busyWith: 'start' | 'complete' | null;
  /** When Complete was pressed, if saving then failed. */
  unsavedEnd: number | null;
  /** The walk that was completed last, until its card is closed. */
  summary: EndedWalk | null;
}

const freshDetails = (): WalkDetails => ({
  userId: DEMO_LOCAL_STORAGE_USER_ID,
  goal: toGoal(undefined, ''),
  lastActiveAt: 0,
  wasInterrupted: false,
  isElsewhere: false,
  storedText: null,
  plannedRoute: null,
  isPreparingRoute: false,
  signalProblem: null,
  unseenMs: 0,
  scoreDelta: 0,
  busyWith: null,
  unsavedEnd: null,
  summary: null,
});

let details = freshDetails();
const listeners = new Set<() => void>();

export const getWalkDetails = () => details;

export function updateWalkDetails(patch: Partial<WalkDetails>): void {
  if (Object.entries(patch).every(([name, value]) => details[name as keyof WalkDetails] === value)) return;
  details = { ...details, ...patch };
  for (const listener of listeners) listener();
}

// Written in place: no screen shows them, so none is rendered for them.

export function noteActivity(time: number): void {
  details.lastActiveAt = time;
}

export function noteStoredText(text: string | null): void {
  details.storedText = text;
}

export const resetWalkDetails = () => updateWalkDetails(freshDetails());

export function subscribeWalkDetails(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const plannedRouteFor = (km: number, { plannedRoute } = details) =>
  plannedRoute?.targetKm === km ? plannedRoute : null;

export const currentFigures = () => figuresOf(getWalkSessionState(), details.goal);

/** The local loop stays at the walk's first point: one that followed the walker could never be reached. */
export const loopStartOf = (walk: WalkSessionState) => walk.routePoints[0] ?? walk.currentPoint;
