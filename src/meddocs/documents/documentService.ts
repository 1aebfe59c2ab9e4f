import {
  belgeAnalizHatasiKaydet,
  belgeOcrSonucunuKaydet,
  belgeTaslagiOlustur,
} from '../../core/records/meddocs/documents.ts';
import type { DocumentRecord, OcrResult } from '../../core/records/meddocs/documentTypes.ts';
import { type PickedDocument, phone, type RecognitionOptions } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { MeddocsError, messageOf } from '../failures.ts';

function documentModule(reason: 'noPicker' | 'noRecognition') {
  if (!phone.VelmoraDocumentModule) throw new MeddocsError(reason);
  return phone.VelmoraDocumentModule;
}

/** Null when the user cancels. */
export const dosyaBelgesiSec = async () => documentModule('noPicker').dosyaSec();
export const galeridenBelgeSec = async () => documentModule('noPicker').galeridenGorselSec();

export const photoAsDocument = (path: string): PickedDocument => ({
  uri: path.startsWith('file://') ? path : `file://${path}`,
  dosyaAdi: `belge-${Date.now()}.jpg`,
  mimeType: 'image/jpeg',
  kaynak: 'kamera',
});

/** A file whose record could not be stored is removed: nothing else would ever find it. */
export async function addDocument(picked: PickedDocument): Promise<DocumentRecord> {
  try {
    return await belgeTaslagiOlustur(picked);
  } catch (error) {
    await logErrors('[Meddocs] file not removed:', phone.files.remove(picked.uri));
    throw error;
  }
}

export async function belgeOcrCalistir(uri: string, mimeType: string, options?: RecognitionOptions) {
  const answer = await documentModule('noRecognition').belgeOcrCalistir(uri, mimeType, options);
  const text = (answer.text ?? '').trim();
  if (!text) throw new MeddocsError('noText');
  return {
    hamMetin: text,
    duzenlenmisMetin: text,
    dil: 'tr',
    sayfaSayisi: answer.pageCount,
    karakterSayisi: text.length,
    olusturmaTarihi: new Date().toISOString(),
    ...(answer.unsureWords?.length && { unsureWords: answer.unsureWords }),
  } satisfies OcrResult;
}

/** Reads the document and stores its text, or else the failure. Returns the failure's message. A cancel stores nothing. */
export async function readDocument(record: DocumentRecord, options: RecognitionOptions): Promise<string | undefined> {
  try {
    const result = await belgeOcrCalistir(record.uri, record.mimeType, options);
    if (!options.signal?.aborted) await belgeOcrSonucunuKaydet(record.id, result);
    return undefined;
  } catch (error) {
    if (options.signal?.aborted) return undefined;
    const message = messageOf(error, 'documentModule.preview.ocrFailedFallback');
    await logErrors('[Meddocs] failure not stored:', belgeAnalizHatasiKaydet(record.id, message));
    return message;
  }
}
