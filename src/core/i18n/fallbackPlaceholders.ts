import { fillPlaceholders } from '../../shared/placeholders.ts';

/** Runs on every looked-up text, default texts included. */
export const fallbackPlaceholders = {
  type: 'postProcessor' as const,
  name: 'fallbackPlaceholders',
  process: (value: unknown, _key: unknown, options: Record<string, unknown>) =>
    typeof value === 'string' ? fillPlaceholders(value, options) : value,
};
