import { fillPlaceholders } from '../../shared/placeholders.ts';

type Values = Record<string, unknown>;

/**
 * Replaces i18next's own interpolation: after a second pass, a placeholder that somebody typed would be filled too.
 * As there, `replace` holds values whose names are also options, such as a formatted `count`.
 */
export const fallbackPlaceholders = {
  type: 'i18nFormat' as const,
  handleAsObject: true,
  parse: (text: string, { replace, ...values }: Values & { replace?: Values }) =>
    fillPlaceholders(text, replace ?? values),
};
