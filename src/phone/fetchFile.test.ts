/*
 * Checks that `fetchFile` retries a truncated file and gives up on a stalled one, with `fetch`
 * replaced by stubs. The first test plays whole bodies in order; the second feeds a stream by hand
 * under fake timers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchFile } from './fetchFile.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function answerWith(...bodies: BodyInit[]) {
  const fetched = vi.fn(async () => {
    const answer = new Response(bodies.shift(), { headers: { 'Content-Type': 'text/javascript' } });
    // A constructed `Response` has an empty `url`, which `isAnswerFor` could not parse.
    return Object.defineProperty(answer, 'url', { value: 'https://velmora.example/a.js' });
  });
  vi.stubGlobal('fetch', fetched);
  return fetched;
}

const HASH = 'sha256-uU0nuZNNPgilLlLX2n2r+sSE7+N6U4DukIj3rOLvzek='; // of "hello world"

test('half a file is fetched again, past the cache, and not taken when it stays so', async () => {
  const fetched = answerWith('hello', 'hello world');
  expect(await (await fetchFile('/a.js', HASH)).text()).toBe('hello world');
  expect(fetched).toHaveBeenLastCalledWith('/a.js', expect.objectContaining({ cache: 'reload' }));
  answerWith('hello', 'hello');
  await expect(fetchFile('/a.js', HASH)).rejects.toThrow('/a.js did not arrive');
});

test('a slow network may take its time, a silent one is given up', async () => {
  vi.useFakeTimers();
  const { readable, writable } = new TransformStream<Uint8Array<ArrayBuffer>>();
  const line = writable.getWriter();
  vi.stubGlobal('fetch', async (_address: string, { signal }: RequestInit) => {
    // The stub must pass the abort on to the stream itself, or reading the body would never end.
    signal?.addEventListener('abort', () => line.abort(signal.reason));
    return new Response(readable);
  });
  const failed = vi.fn();
  fetchFile('/a.js').catch(failed);
  // Fifty seconds in all, yet no gap exceeds the 15 allowed.
  for (let part = 0; part < 5; part += 1) {
    await vi.advanceTimersByTimeAsync(10_000);
    void line.write(new Uint8Array(1));
  }
  await vi.advanceTimersByTimeAsync(10_000);
  expect(failed).not.toHaveBeenCalled();
  // Twenty silent seconds by the end: the check that runs each second aborts at the 16th, the
  // first above 15.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(failed).toHaveBeenCalledWith(expect.objectContaining({ name: 'MissingFile' }));
});
