import i18next from 'i18next';

/** The layer's own texts. The default also serves before the languages are there. */
export const text = (key: string, defaultValue: string, values: Record<string, string> = {}): string =>
  i18next.t(key, { defaultValue, ...values }) ||
  defaultValue.replace(/\{\{(\w+)\}\}/g, (_, name: string) => values[name] ?? '');
