/*
 * Turns stored messages and plain numbers into translated text, with figures formatted before they
 * reach the translation.
 */
import type { TFunction } from 'i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { FriendMessage } from '../../core/records/games/friendGame.ts';

export const messageText = (message: FriendMessage, t: TFunction) =>
  message
    .map(({ key, nameKey, values = {} }) => {
      // A message stores raw numbers and keys, so it's worded in the language in use when it's
      // shown, not when it was made.
      const figures = Object.entries(values).map(([name, value]) => [name, formatNumber(value)]);
      return t(key, { ...Object.fromEntries(figures), name: nameKey && t(nameKey) });
    })
    .join(' ');

export const kcalText = (kcal: number, t: TFunction) => t('awardsScreen.values.kcal', { value: formatNumber(kcal) });

/** The values of a text that names a target weight. */
export const targetOf = (kg: number) => ({ target: formatNumber(kg, 1) });
