/** A stalled frame advances a game by at most this much, so nothing jumps. */
const MAX_FRAME_MS = 64;

export interface FrameSource {
  request(callback: (timestamp: number) => void): number;
  cancel(handle: number): void;
}

const display: FrameSource = {
  request: (callback) => requestAnimationFrame(callback),
  cancel: (handle) => cancelAnimationFrame(handle),
};

/** Calls `onFrame` with the game time since the last frame, 0 on the first. Returns the function that stops it. */
export function startFrameLoop(onFrame: (elapsedMs: number) => void, frames: FrameSource = display): () => void {
  let last: number | undefined;
  const step = (timestamp: number) => {
    const elapsedMs = Math.min(MAX_FRAME_MS, timestamp - (last ?? timestamp));
    last = timestamp;
    handle = frames.request(step); // first, so that `onFrame` can stop the loop
    onFrame(elapsedMs);
  };
  let handle = frames.request(step);
  return () => frames.cancel(handle);
}
