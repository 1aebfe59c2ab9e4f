/** `{{name}}`, `{name}` and `((name))`, with blanks allowed inside. */
const PLACEHOLDER = /\{\{\s*(\w+)\s*\}\}|\{\s*(\w+)\s*\}|\(\(\s*(\w+)\s*\)\)/g;

/** Fills a text's placeholders in any of the three notations. One that the call gives no value for stays as written. */
export const fillPlaceholders = (text: string, values: Record<string, unknown>): string =>
  text.replace(PLACEHOLDER, (written, double?: string, single?: string, round?: string) => {
    const name = (double ?? single ?? round) as string;
    return Object.hasOwn(values, name) ? String(values[name] ?? '') : written;
  });
