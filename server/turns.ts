/**
 * Returns a function that does only so much work at once. Of what waits, the newest goes first: whoever comes now does not
 * wait for the thousand requests that somebody else has sent.
 */
export function takeTurns(most: number) {
  let running = 0;
  const waiting: (() => void)[] = [];
  return async <T>(work: () => T | Promise<T>): Promise<T> => {
    if (running < most) running += 1;
    else await new Promise<void>((start) => waiting.push(start));
    try {
      return await work();
    } finally {
      const next = waiting.pop();
      if (next) next();
      else running -= 1;
    }
  };
}
