import { fillPlaceholders } from '../../shared/placeholders.ts';

/** Replaces i18next's own interpolation: after a second pass, a placeholder that somebody typed would be filled too. */
export const fallbackPlaceholders = {
  type: 'i18nFormat' as const,
  handleAsObject: true,
  parse: fillPlaceholders,
};
