import type { Files } from '../contract.ts';
import { openTable } from './database.ts';
import { text } from './text.ts';

interface KeptFile {
  blob: Blob;
  temporaryUntil?: number;
}
const DAY_MS = 24 * 60 * 60 * 1000;
const table = openTable('velmora-files', 'files');
const nameOf = (uri: string) => uri.replace(/^file:\/\//, '');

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
    const [file] = await table.read<KeptFile | undefined>((rows) => [rows.get(nameOf(uri))]);
    if (!file) throw new Error(text('app.phone.fileGone', 'This file is no longer on your phone.'));
    return file.blob;
  },
  remove: (uri) => table.write((rows) => rows.delete(nameOf(uri))),
};

export async function removeOldTemporaryFiles(): Promise<void> {
  const [paths] = await table.read((rows) => [rows.getAllKeys()]);
  for (const path of paths ?? []) {
    const [file] = await table.read<KeptFile | undefined>((rows) => [rows.get(path)]);
    if (file?.temporaryUntil && file.temporaryUntil < Date.now()) await table.write((rows) => rows.delete(path));
  }
}
