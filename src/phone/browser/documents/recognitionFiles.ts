import turkish from '@tesseract.js-data/tur/package.json' with { type: 'json' };
import pdfjs from 'pdfjs-dist/package.json' with { type: 'json' };
import tesseract from 'tesseract.js/package.json' with { type: 'json' };
import core from 'tesseract.js-core/package.json' with { type: 'json' };
import { MissingFile } from '../../MissingFile.ts';

// The service worker caches these at first use and never asks again, so each folder carries its version.
export const TESSERACT = `/recognition/tesseract-${tesseract.version}-${core.version}`;
export const LANGUAGE = `/recognition/tur-${turkish.version}`;
export const PDFJS = `/recognition/pdfjs-${pdfjs.version}`;

interface RecognitionFile {
  /** The package file that `build/recognitionFiles.ts` serves. */
  source: string;
  kilobytes: number;
}

const inFolder = (folder: string, sizes: Record<string, number>) =>
  Object.entries(sizes).map(([source, kilobytes]): [string, RecognitionFile] => [
    `${folder}/${source.split('/').at(-1)}`,
    { source, kilobytes },
  ]);

export const RECOGNITION_FILES = new Map([
  ...inFolder(TESSERACT, {
    'tesseract.js/dist/worker.min.js': 111,
    'tesseract.js-core/tesseract-core-simd-lstm.js': 89,
    'tesseract.js-core/tesseract-core-simd-lstm.wasm': 2858,
  }),
  ...inFolder(LANGUAGE, { '@tesseract.js-data/tur/4.0.0_best_int/tur.traineddata.gz': 2141 }),
  ...inFolder(PDFJS, {
    'pdfjs-dist/legacy/build/pdf.min.mjs': 538, // the other build needs this year's browser
    'pdfjs-dist/legacy/build/pdf.worker.min.mjs': 1328,
    'pdfjs-dist/wasm/jbig2.wasm': 104, // image formats of scanners
    'pdfjs-dist/wasm/openjpeg.wasm': 221,
  }),
]);

/** Told only while something is really fetched. */
export type DownloadListener = (share: number, megabytes: number) => void;

/** The service worker answers from the same cache. On the first visit it may not have this page yet. */
const openCache = async () => globalThis.caches?.open('recognition').catch(() => undefined);

async function readWhole({ body, headers }: Response, onRead: (bytes: number) => void): Promise<Response> {
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  const reader = (body as ReadableStream<Uint8Array<ArrayBuffer>>).getReader();
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    chunks.push(next.value);
    onRead(next.value.length);
  }
  return new Response(new Blob(chunks), { headers: { 'Content-Type': headers.get('Content-Type') ?? '' } });
}

/** Fetches these files into the cache. Rejects when one can be had neither from there nor from the server. */
export async function fetchFiles(
  isWanted: (path: string) => boolean,
  signal?: AbortSignal,
  onDownload?: DownloadListener,
): Promise<void> {
  const cache = await openCache();
  const cached = new Set((await cache?.keys())?.map(({ url }) => new URL(url).pathname));
  const missing = [...RECOGNITION_FILES].filter(([path]) => isWanted(path) && !cached.has(path));
  if (missing.length === 0) return;
  const total = missing.reduce((sum, [, { kilobytes }]) => sum + kilobytes * 1000, 0);
  let done = 0;
  const report = (bytes: number) => {
    done += bytes;
    onDownload?.(Math.min(1, done / total), total / 1e6);
  };
  report(0);
  await Promise.all(
    missing.map(async ([path]) => {
      const response = await fetch(path, { signal });
      if (response.status === 404) throw new MissingFile(path, { isGone: true });
      const isPage = response.headers.get('Content-Type')?.startsWith('text/html'); // from a proxy in between
      if (!response.ok || isPage) throw new Error(`${path}: ${response.status}`);
      const file = await readWhole(response, report);
      await cache?.put(path, file).catch((error) => console.warn('[Recognition] not kept for offline use:', error));
    }),
  );
}
