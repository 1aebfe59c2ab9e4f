import { answerTo } from './database.ts';

// A cache of long texts. Reading one takes as long as writing it, and most saves change a text that this page wrote
// last. So each write of a long text also stores a random stamp: while it is unchanged, the page's own copy is current.

const LONG = 20_000;

/** The page's own copies. After a failed write the stamp differs from the stored one. */
const written = new Map<string, { stamp: number; text: string }>();

/** IndexedDB sorts array keys after string keys. */
const stampKey = (key: string) => [key];

export const readKeys = async (rows: IDBObjectStore) =>
  (await answerTo(rows.getAllKeys(IDBKeyRange.upperBound([], true)))) as string[];

async function readText(rows: IDBObjectStore, key: string): Promise<string | null> {
  if (written.has(key)) {
    const stamp: unknown = await answerTo(rows.get(stampKey(key)));
    const known = written.get(key);
    if (known && known.stamp === stamp) return known.text;
    written.delete(key);
  }
  return (await answerTo<string | undefined>(rows.get(key))) ?? null;
}

export const readTexts = (rows: IDBObjectStore, keys: string[]) => Promise.all(keys.map((key) => readText(rows, key)));

export function writeTexts(rows: IDBObjectStore, entries: [key: string, text: string][]): void {
  for (const [key, text] of entries) {
    rows.put(text, key);
    if (text.length < LONG) {
      dropStamp(rows, key);
    } else {
      const stamp = Math.random();
      rows.put(stamp, stampKey(key));
      written.set(key, { stamp, text });
    }
  }
}

export function removeTexts(rows: IDBObjectStore, keys: string[]): void {
  for (const key of keys) {
    rows.delete(key);
    dropStamp(rows, key);
  }
}

function dropStamp(rows: IDBObjectStore, key: string): void {
  rows.delete(stampKey(key));
  written.delete(key);
}
