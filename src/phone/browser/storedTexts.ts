import { answerTo } from './database.ts';

// Reading a long text back takes as long as writing it, and most saves change one that the same page wrote last. So a long
// text has a stamp beside it, new with every write, and the page that knows the stamp knows the text.

const LONG = 20_000;

/** What this page has written. A write that failed leaves a stamp here that the table never got. */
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
