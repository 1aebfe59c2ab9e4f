/** A `ref` that scrolls its element into view when it appears. */
export const reveal = (element: HTMLElement | null) => void element?.scrollIntoView({ block: 'nearest' });

/**
 * Scrolls a game into view if part of it is hidden: to its top, so that no half line of text stands above it. On a
 * screen too low for all of it the foot matters most, where the baskets are.
 */
export function revealGame(game: HTMLElement | null) {
  const page = game?.closest('main')?.parentElement?.getBoundingClientRect();
  if (!game || !page) return;
  const { top, bottom, height } = game.getBoundingClientRect();
  if (top < page.top || bottom > page.bottom) game.scrollIntoView({ block: height <= page.height ? 'start' : 'end' });
}
