import type { CardGroup } from './homeCards.ts';

const files = import.meta.glob<string>('../assets/images/profile-cards/*.svg', {
  eager: true,
  query: '?url',
  import: 'default',
});

/** The picture of each group of cards. */
export const cardPictures = Object.fromEntries(
  Object.entries(files).map(([path, address]) => [path.replace(/.*\/(\w+)\.svg$/, '$1'), address]),
) as Record<CardGroup, string>;
