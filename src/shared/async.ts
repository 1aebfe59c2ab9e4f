export const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** The result of the work, or `fallback` after `ms`. The work is not cancelled, and a failure in time still rejects. */
export function withTimeout<T, Fallback>(work: Promise<T>, ms: number, fallback: Fallback): Promise<T | Fallback> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<Fallback>((resolve) => {
    timer = setTimeout(() => resolve(fallback), ms);
  });
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

/** For background work whose failure must not stop the caller: logs it under `tag` and resolves with undefined. */
export const logErrors = <T>(tag: string, work: Promise<T> | undefined): Promise<T | undefined> =>
  Promise.resolve(work).catch((error) => {
    console.warn(tag, error);
    return undefined;
  });

/** Calls in the same tick share one run of the work, which begins after the last of them. Do not mutate the result. */
export function sharedAtOnce<T>(work: () => Promise<T>): () => Promise<T> {
  let run: Promise<T> | null = null;
  return () => {
    run ??= Promise.resolve().then(() => {
      run = null;
      return work();
    });
    return run;
  };
}
