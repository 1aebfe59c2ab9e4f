/**
 * Small settings of the phone layer that are needed at once, before any database has opened. Where the browser
 * refuses `localStorage`, they last as long as the page.
 */
const sincePageOpened = new Map<string, string>();

/** Whether something was ever kept here. Unknown, and so true, where the browser refuses to say. */
export function isKept(name: string): boolean {
  try {
    return localStorage.getItem(`velmora.${name}`) !== null;
  } catch {
    return true;
  }
}

export function readKept(name: string): string | null {
  try {
    return localStorage.getItem(`velmora.${name}`);
  } catch {
    return sincePageOpened.get(name) ?? null;
  }
}

export function keep(name: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(`velmora.${name}`);
    else localStorage.setItem(`velmora.${name}`, value);
  } catch {
    if (value === null) sincePageOpened.delete(name);
    else sincePageOpened.set(name, value);
  }
}
