import { phone, type StoredKey } from '../../phone/index.ts';

declare module '../../phone/contract.ts' {
  interface AppEvents {
    /** The keys that this page has just written. */
    ve_store_change: string[];
  }
}

/** Where a text that could not be parsed is set aside. */
export const damagedKey = (key: string) => `damaged:${key}` as const;

/** One stored value: its key, and what an absent value counts as. */
export interface Slot<T, Key = StoredKey<T>> {
  key: Key;
  initial: T;
  /** Instead of JSON: `plainText` for plain texts, `cachedRows` for long lists. */
  format?: Format<T>;
}

interface Format<T> {
  parse(text: string): T;
  stringify(value: T): string;
}

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/**
 * A single letter such as "ğ" makes V8 keep the whole string at two bytes a character, in memory and on the way
 * to IndexedDB. So such letters are escaped; re-decoding makes V8 store the result as a one-byte string.
 */
function inAscii(json: string): string {
  const escaped = json.replace(/[^\0-\x7f]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`);
  return escaped === json ? json : decoder.decode(encoder.encode(escaped));
}

/** Never occurs in a row's JSON, so a stored list can be split into its rows without parsing. */
const BETWEEN_ROWS = ',\n';

/** Makes a test throw where code changes a cached row in place. Too slow for the app itself. */
function frozenInTests<T>(value: T): T {
  if (import.meta.env?.MODE !== 'test' || typeof value !== 'object' || !value || Object.isFrozen(value)) return value;
  Object.values(value).forEach(frozenInTests);
  return Object.freeze(value);
}

/**
 * A JSON format that caches the parsed rows and the text of each: a save then serialises only the rows that changed.
 * All readers on the page share the rows, so never change one in place.
 */
function cachedRows<Row extends object>(): Format<Row[]> {
  let last = { text: '', rows: [] as Row[] };
  const textOf = new WeakMap<Row, string>();
  return {
    parse(text) {
      if (text === last.text) return last.rows;
      last = { text, rows: frozenInTests(JSON.parse(text)) };
      const texts = text.slice(1, -1).split(BETWEEN_ROWS);
      if (texts.length === last.rows.length) last.rows.forEach((row, i) => void textOf.set(row, texts[i] as string));
      return last.rows;
    },
    stringify(rows) {
      const texts = rows.map((row) => {
        const text = textOf.get(row) ?? inAscii(JSON.stringify(row));
        textOf.set(row, text);
        return text;
      });
      // The brackets are joined to the first and the last row: around the whole text, they would copy it once more.
      texts[0] = `[${texts[0] ?? ''}`;
      texts[texts.length - 1] += ']';
      last = { text: texts.join(BETWEEN_ROWS), rows: frozenInTests(rows) };
      return last.text;
    },
  };
}

const longLists = new Map<string, Slot<object[], string>>();

/** The list under this key, with `cachedRows`. Everybody on the page gets the same slot, and so the same cache. */
export function longList<Row extends object>(key: StoredKey): Slot<Row[]>;
export function longList<Row extends object>(key: string): Slot<Row[], string>;
export function longList<Row extends object>(key: string): Slot<Row[], string> {
  const list = longLists.get(key) ?? { key, initial: [], format: cachedRows() };
  longLists.set(key, list);
  return list as Slot<Row[], string>;
}

type Parsed<T> = { value: T | null; damaged?: string };

function parse<T>(key: string, text: string | null, format: Format<T> = JSON): Parsed<T> {
  if (!text) return { value: null };
  try {
    return { value: format.parse(text) };
  } catch {
    console.warn(`[Store] damaged text under ${key}`);
    return { value: null, damaged: text };
  }
}

/**
 * Reads some stored values, changes them and stores them in one write: all of them or none.
 * No other change of these keys comes between, in this tab or another. A failed read fails the change, and nothing is
 * written.
 * What `change` hands back untouched is not written.
 */
export async function changeValues<V extends unknown[]>(
  slots: { [I in keyof V]: Slot<V[I]> },
  change: (...stored: V) => V,
): Promise<V> {
  let changed = [] as unknown as V;
  const written: string[] = [];
  const keys = slots.map((slot) => slot.key);
  await phone.store.change(keys, (texts) => {
    const read = slots.map((slot, i) => ({ ...slot, ...parse(slot.key, texts[i] ?? null, slot.format) }));
    changed = change(...(read.map(({ value, initial }) => value ?? initial) as V));
    const entries: [StoredKey, string][] = [];
    for (const [i, { key, value, initial, damaged, format = JSON }] of read.entries()) {
      if (changed[i] === value) continue;
      const text = format.stringify(changed[i]);
      if (text === texts[i]) continue;
      if (damaged) entries.push([damagedKey(key), damaged]);
      entries.push([key, text]);
      // Storing the initial value of an absent key changes nothing for its readers.
      if (changed[i] !== (value ?? initial)) written.push(key);
    }
    return entries;
  });
  if (written.length > 0) phone.events.emit('ve_store_change', written);
  return changed;
}

/** Changes one stored value. `change` is a plain function, so nothing can wait for the network while it holds the key. */
export async function updateJSON<T>(key: StoredKey<T>, initial: T, change: (stored: T) => T): Promise<T> {
  const [changed] = await changeValues<[T]>([{ key, initial }], (stored) => [change(stored)]);
  return changed;
}

export const writeJSON = async <T>(key: StoredKey<T>, value: T): Promise<void> => {
  await updateJSON<T | null>(key, null, () => value);
};

/** The stored value, or null when there is none or it cannot be read. */
export async function readOptionalJSON<T>(key: StoredKey<T | null>): Promise<T | null> {
  try {
    return parse<T>(key, await phone.store.get(key)).value;
  } catch (error) {
    console.warn(`[Store] ${key} could not be read:`, error);
    return null;
  }
}

/** The stored value. An absent one is stored as `initial`; an unreadable one is left as it is. */
export async function readJSON<T>(key: StoredKey<T>, initial: T, format?: Format<T>): Promise<T> {
  try {
    const text = await phone.store.get(key);
    if (text) return parse(key, text, format).value ?? initial;
    return await updateJSON(key, initial, (stored) => stored);
  } catch (error) {
    console.warn(`[Store] ${key} could not be read:`, error);
    return initial;
  }
}

export const readSlot = <T>({ key, initial, format }: Slot<T>): Promise<T> => readJSON(key, initial, format);

/** Unique in practice: the prefix, the time and up to six random characters. */
export const createId = (prefix: string) => `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;

/** The format of a slot that holds a text as it is, not as JSON. */
export const plainText = { parse: (text: string) => text, stringify: (text: string) => text };
