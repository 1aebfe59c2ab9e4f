// Every start runs these, so they load the walk's code only when there is a walk.

import { ACTIVE_WALK_KEY, PAUSED_WALK_KEY } from '../core/records/activity/keys.ts';
import { getWalkSessionState } from '../core/walk/walkSession.ts';
import { phone } from '../phone/index.ts';

export async function restoreWalkIfStored(): Promise<void> {
  const stored = await phone.store.getMany([ACTIVE_WALK_KEY, PAUSED_WALK_KEY]);
  if (stored.some(Boolean)) await (await import('./walk/recovery.ts')).recoverWalk();
}

export async function putWalkAsideIfOpen(): Promise<void> {
  if (getWalkSessionState().startedAt) await (await import('./walk/recovery.ts')).putWalkAside();
}
