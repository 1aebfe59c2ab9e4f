import type { Worker as Engine } from 'tesseract.js';
import { DocumentError, failToFetch } from './documentError.ts';
import type { Prepared, ToPrepare } from './preparePhoto.worker.ts';
import { type ReadWords, readWords } from './recognisedWords.ts';
import { type DownloadListener, fetchFiles, LANGUAGE, PDFJS, TESSERACT } from './recognitionFiles.ts';

export type PictureReader = (picture: Blob, onProgress: (share: number) => void) => Promise<ReadWords>;

const SURE_UPRIGHT = 60;
const SURE_TURNED = 70;
/** Below this, the "text" is the grain of a picture without any. */
const STILL_TEXT = 45;
/** The share of the progress bar that starting the engine takes. */
const STARTED = 0.2;

function prepare(job: ToPrepare, signal: AbortSignal): Promise<Prepared> {
  signal.throwIfAborted();
  const worker = new Worker(new URL('./preparePhoto.worker.ts', import.meta.url), { type: 'module' });
  signal.addEventListener('abort', () => worker.terminate());
  return new Promise<Prepared>((resolve, reject) => {
    worker.onmessage = ({ data }) => (data ? resolve(data) : reject(new DocumentError('badPicture')));
    worker.onerror = () => reject(new DocumentError('needsInternet'));
    worker.postMessage(job);
  }).finally(() => worker.terminate());
}

async function startEngine(
  onRead: (share: number) => void,
  signal: AbortSignal,
  onDownload?: DownloadListener,
): Promise<Engine> {
  // Fetched first, so that a missing network is an error here and not a worker that hangs.
  await fetchFiles((path) => !path.startsWith(PDFJS), signal, onDownload);
  const { createWorker, OEM } = await import('tesseract.js');
  // When the language data cannot be fetched, the library tells `errorHandler` and never settles its promise.
  const engine = await new Promise<Engine>((resolve, errorHandler) => {
    createWorker('tur', OEM.LSTM_ONLY, {
      workerPath: `${TESSERACT}/worker.min.js`,
      corePath: `${TESSERACT}/tesseract-core-simd-lstm.js`,
      langPath: LANGUAGE,
      workerBlobURL: false, // the content security policy allows the app's own files only
      cacheMethod: 'none', // the service worker has them
      logger: ({ status, progress }) => status === 'recognizing text' && onRead(progress),
      errorHandler,
    }).then(resolve, errorHandler);
  });
  if (signal.aborted) await engine.terminate();
  signal.addEventListener('abort', () => engine.terminate());
  return engine;
}

/** Reads pictures one after another with one engine, which starts with the first and ends with `signal`. */
export function openPictureReader(signal: AbortSignal, onDownload?: DownloadListener): PictureReader {
  let starting: Promise<Engine> | undefined;
  let onRead = (_share: number) => {};

  return async (picture, onProgress) => {
    starting ??= startEngine((share) => onRead(share), signal, onDownload).catch(failToFetch);
    let unsure: ReadWords = { text: '', unsureWords: [] };
    let reached = STARTED;
    for (let attempt = 0; attempt < 4; attempt++) {
      const [engine, { image, turn }] = await Promise.all([starting, prepare({ picture, attempt }, signal)]);
      if (!image) continue;
      // Most pictures need one attempt, so each takes most of what is left of the bar.
      const from = reached;
      reached += (1 - from) * 0.85;
      onRead = (share) => onProgress(from + (reached - from) * share);
      onRead(0);
      const { data } = await engine.recognize(image, {}, { text: true, blocks: true });
      const words = readWords(data);
      if (words.text.trim() && data.confidence >= (turn === 0 ? SURE_UPRIGHT : SURE_TURNED)) return words;
      if (!unsure.text && data.confidence >= STILL_TEXT && /\p{L}{4}/u.test(words.text)) unsure = words;
    }
    return unsure;
  };
}
