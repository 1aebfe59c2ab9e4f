/**
 * Small settings in `localStorage`, for what is needed before the database has opened. Where the browser refuses
 * `localStorage`, they last as long as the page.
 */
const inMemory = new Map<string, string>();

/** True also where the browser refuses to say. */
export function hasSetting(name: string): boolean {
  try {
    return localStorage.getItem(`velmora.${name}`) !== null;
  } catch {
    return true;
  }
}

export function readSetting(name: string): string | null {
  try {
    return localStorage.getItem(`velmora.${name}`);
  } catch {
    return inMemory.get(name) ?? null;
  }
}

export function writeSetting(name: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(`velmora.${name}`);
    else localStorage.setItem(`velmora.${name}`, value);
  } catch {
    if (value === null) inMemory.delete(name);
    else inMemory.set(name, value);
  }
}
