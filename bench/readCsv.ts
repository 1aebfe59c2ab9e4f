import { readFileSync } from 'node:fs';
import { gunzipSync } from 'node:zlib';

/** The rows of a plain or gzipped CSV file, without its header. */
export function readCsv(path: string): string[][] {
  const bytes = readFileSync(path);
  const lines = (path.endsWith('.gz') ? gunzipSync(bytes) : bytes).toString().trim().split(/\r?\n/);
  return lines.slice(1).map((line) => line.split(','));
}
