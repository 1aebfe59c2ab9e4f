import { isAnswerFor } from './fileTypes.ts';
import { MissingFile } from './MissingFile.ts';

const LONGEST_SILENCE_MS = 15_000;
let lastHeard = 0;

const hear = () =>
  new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(part, output) {
      lastHeard = Date.now();
      output.enqueue(part);
    },
  });

/** A slow network may take its time, but for one that never answers a browser would wait for ever. */
async function read(address: string, cache: RequestCache) {
  const silence = new AbortController();
  const start = Date.now();
  const watch = setInterval(() => {
    if (Date.now() - Math.max(start, lastHeard) > LONGEST_SILENCE_MS) silence.abort();
  }, 1000);
  try {
    const answer = await fetch(address, { cache, signal: silence.signal });
    return { answer, content: await new Response(answer.body?.pipeThrough(hear())).arrayBuffer() };
  } catch (cause) {
    throw new MissingFile(address, { cause });
  } finally {
    clearInterval(watch);
  }
}

async function hasHash(content: ArrayBuffer, hash?: string): Promise<boolean> {
  if (!hash || !globalThis.crypto.subtle) return true; // only a secure page can tell
  const bytes = new Uint8Array(await crypto.subtle.digest('SHA-256', content));
  return hash === `sha256-${btoa(String.fromCharCode(...bytes))}`;
}

/**
 * Fetches a file of the app whole. A proxy may answer with a page of its own, and a browser takes half of a compressed
 * file for the whole, and keeps it: then the file is fetched again, past the browser's cache.
 */
export async function fetchFile(address: string, hash?: string, cache: RequestCache = 'default'): Promise<Response> {
  const { answer, content } = await read(address, cache);
  if (isAnswerFor(answer.url, answer) && (await hasHash(content, hash))) return new Response(content, answer);
  if (cache === 'default') return fetchFile(address, hash, 'reload');
  throw new MissingFile(address, { isGone: answer.status === 404 });
}
