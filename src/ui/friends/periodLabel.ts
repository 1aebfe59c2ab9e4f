import type { TFunction } from 'i18next';

/** "Start" or "End". Most languages add an example date after a colon, which would read as the challenge's own. */
export const periodLabel = (end: 'Start' | 'End', t: TFunction): string =>
  t(`profileScreen.challenge${end}Placeholder`).replace(/\s*[:：].*/, '');
