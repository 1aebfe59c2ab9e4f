import type { Files } from '../contract.ts';
import { answerTo, openTable } from './database.ts';
import { text } from './text.ts';

interface KeptFile {
  blob: Blob;
  temporaryUntil?: number;
}
const DAY_MS = 24 * 60 * 60 * 1000;
const table = openTable('velmora-files', 'files');
const nameOf = (uri: string) => uri.replace(/^file:\/\//, '');
const readFile = (path: IDBValidKey) => table.read((rows) => answerTo<KeptFile | undefined>(rows.get(path)));
const removeFile = (path: IDBValidKey) => table.write((rows) => void rows.delete(path));

export const files: Files = {
  async keep(blob, name, options) {
    // the last part may choose a built-in meal estimate, which a per cent sign would break
    const safeName = name.replace(/[^\w.-]+/g, '-') || 'file';
    const path = `/velmora/${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8)}/${safeName}`;
    const file: KeptFile = { blob, ...(options?.temporary && { temporaryUntil: Date.now() + DAY_MS }) };
    await table.write((rows) => rows.put(file, path));
    return `file://${path}`;
  },
  async read(uri) {
    const file = await readFile(nameOf(uri));
    if (!file) throw new Error(text('app.phone.fileGone', 'This file is no longer on your phone.'));
    return file.blob;
  },
  remove: (uri) => removeFile(nameOf(uri)),
};

export async function removeOldTemporaryFiles(): Promise<void> {
  for (const path of await table.read((rows) => answerTo(rows.getAllKeys()))) {
    const file = await readFile(path);
    if (file?.temporaryUntil && file.temporaryUntil < Date.now()) await removeFile(path);
  }
}
