import turkish from '@tesseract.js-data/tur/package.json' with { type: 'json' };
import pdfjs from 'pdfjs-dist/package.json' with { type: 'json' };
import tesseract from 'tesseract.js/package.json' with { type: 'json' };
import core from 'tesseract.js-core/package.json' with { type: 'json' };

// The service worker caches these at first use and never asks again, so each folder carries its version.
export const TESSERACT = `/recognition/tesseract-${tesseract.version}-${core.version}`;
export const LANGUAGE = `/recognition/tur-${turkish.version}`;
export const PDFJS = `/recognition/pdfjs-${pdfjs.version}`;

const inFolder = (folder: string, sources: string[]) =>
  sources.map((source) => [`${folder}/${source.split('/').at(-1)}`, source] as const);

/** Each address with the package file that `build/recognitionFiles.ts` serves there. */
export const RECOGNITION_FILES = new Map<string, string>([
  ...inFolder(TESSERACT, [
    'tesseract.js/dist/worker.min.js',
    'tesseract.js-core/tesseract-core-simd-lstm.js',
    'tesseract.js-core/tesseract-core-simd-lstm.wasm',
  ]),
  ...inFolder(LANGUAGE, ['@tesseract.js-data/tur/4.0.0_best_int/tur.traineddata.gz']),
  ...inFolder(PDFJS, [
    'pdfjs-dist/legacy/build/pdf.min.mjs', // the other build needs this year's browser
    'pdfjs-dist/legacy/build/pdf.worker.min.mjs',
    'pdfjs-dist/wasm/jbig2.wasm', // image formats of scanners
    'pdfjs-dist/wasm/openjpeg.wasm',
  ]),
]);

/** Fetches these files into the cache. Rejects when one can be had neither from there nor from the server. */
export async function fetchFiles(
  isWanted: (path: string) => boolean,
  signal?: AbortSignal,
  onProgress?: (share: number) => void,
): Promise<void> {
  const paths = [...RECOGNITION_FILES.keys()].filter(isWanted);
  let fetched = 0;
  const fetchFile = async (path: string) => {
    const response = await fetch(path, { signal });
    if (!response.ok) throw new Error(`${path}: ${response.status}`);
    await response.blob();
    onProgress?.(++fetched / paths.length);
  };
  await Promise.all(paths.map(fetchFile));
}
