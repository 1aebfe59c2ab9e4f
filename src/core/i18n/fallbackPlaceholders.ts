import { fillPlaceholders } from '../../shared/placeholders.ts';

type Values = Record<string, unknown>;

/**
 * Runs on every looked-up text, default texts included. As in i18next, `replace` holds values whose names are also options,
 * such as a formatted `count`.
 */
export const fallbackPlaceholders = {
  type: 'postProcessor' as const,
  name: 'fallbackPlaceholders',
  process: (value: unknown, _key: unknown, { replace, ...values }: Values & { replace?: Values }) =>
    typeof value === 'string' ? fillPlaceholders(value, replace ?? values) : value,
};

/** Switches off i18next's own interpolation: after two passes, a placeholder that somebody typed would be filled too. */
export const withoutInterpolation = {
  type: 'i18nFormat' as const,
  handleAsObject: true,
  parse: (text: string) => text,
};
