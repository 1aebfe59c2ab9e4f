import type { PickedDocument, VelmoraDocumentModule } from '../../contract.ts';
import { files } from '../files.ts';
import { DocumentError, failWith } from './documentError.ts';
import { readPdf } from './readPdf.ts';
import { openPictureReader } from './readPicture.ts';
import { fetchFiles } from './recognitionFiles.ts';

const PDF = 'application/pdf';
const MOST_MEGABYTES = 50;

function chooseFile(accept: string): Promise<File | undefined> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, hidden: true });
  document.body.append(input); // a detached one may be collected while the picker is open
  return new Promise<File | undefined>((resolve) => {
    input.onchange = () => resolve(input.files?.[0]);
    input.oncancel = () => resolve(undefined);
    input.click();
  }).finally(() => input.remove());
}

/** Messengers save documents without an ending in their name, so that no type is known. */
async function typeOf(file: File): Promise<string | undefined> {
  if (file.type === PDF || (await file.slice(0, 1024).text()).includes('%PDF-')) return PDF;
  if (file.type.startsWith('image/')) return file.type;
  const picture = await createImageBitmap(file).catch(() => undefined);
  picture?.close();
  return picture && 'image/jpeg';
}

async function pick(accept: string, kaynak: string): Promise<PickedDocument | null> {
  const file = await chooseFile(accept);
  if (!file) return null;
  if (file.size > MOST_MEGABYTES * 2 ** 20) throw new DocumentError('tooLarge', { most: MOST_MEGABYTES });
  const mimeType = await typeOf(file);
  if (!mimeType) throw new DocumentError('unsupported');
  // The bytes, not the handle: the original may be moved or deleted later.
  const uri = await files.keep(new Blob([await file.arrayBuffer()], { type: mimeType }), file.name);
  return { uri, dosyaAdi: file.name, mimeType, kaynak };
}

export const documents: VelmoraDocumentModule = {
  dosyaSec: () => pick(`image/*,${PDF}`, 'dosya'),
  galeridenGorselSec: () => pick('image/*', 'galeri'),

  async belgeOcrCalistir(uri, mimeType, { onProgress = () => {}, onDownload, signal } = {}) {
    const file = await files.read(uri).catch(failWith('gone'));
    // Aborting it ends every worker, so that their memory is given back however the reading ends.
    const ended = new AbortController();
    const until = signal ? AbortSignal.any([signal, ended.signal]) : ended.signal;
    until.throwIfAborted();
    const aborted = new Promise<never>((_, reject) => until.addEventListener('abort', () => reject(until.reason)));
    const readPicture = openPictureReader(until, onDownload);
    const reading = mimeType.startsWith('image/')
      ? readPicture(file, onProgress).then((words) => ({ ...words, pageCount: 1 }))
      : readPdf(file, readPicture, onProgress, until, onDownload);
    try {
      const result = await Promise.race([reading, aborted]);
      // Whoever has read a picture can then read a PDF offline too, and the other way round.
      fetchFiles(() => true).catch(() => {});
      return result;
    } finally {
      ended.abort();
    }
  },
};
