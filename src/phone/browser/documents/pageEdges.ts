import type { GreyPicture } from './pagePixels.ts';

const CELL = 4;
const DARK = 238;
/** The edge of a sheet runs along much of the picture, and is thin or goes around a mostly empty area. */
const TALL = 0.4;
const SLIM = 0.1;
const EMPTY = 0.25;

/** Whitens the dark rims where paper ends and table or hand begin: their grain would be read as stray signs. */
export function whitenEdges({ pixels, width, height }: GreyPicture): void {
  const [columns, rows] = [Math.floor(width / CELL), Math.floor(height / CELL)];
  const isDark = new Uint8Array(columns * rows);
  for (let cell = 0; cell < isDark.length; cell++) {
    const corner = Math.floor(cell / columns) * CELL * width + (cell % columns) * CELL;
    let sum = 0;
    for (let y = 0; y < CELL; y++) {
      for (let x = 0; x < CELL; x++) sum += pixels[corner + y * width + x] as number;
    }
    isDark[cell] = Number(sum < DARK * CELL * CELL);
  }

  for (let seed = 0; seed < isDark.length; seed++) {
    if (!isDark[seed]) continue;
    isDark[seed] = 0;
    const patch = [seed];
    let [left, right, last] = [columns, 0, seed];
    for (let next = 0; next < patch.length; next++) {
      const cell = patch[next] as number;
      const x = cell % columns;
      left = Math.min(left, x);
      right = Math.max(right, x);
      last = Math.max(last, cell);
      for (const near of [x && cell - 1, x < columns - 1 && cell + 1, cell - columns, cell + columns]) {
        if (near && isDark[near]) {
          isDark[near] = 0;
          patch.push(near);
        }
      }
    }
    const wide = right - left + 1;
    const tall = Math.floor(last / columns) - Math.floor(seed / columns) + 1;
    const isEdge = wide < SLIM * tall || patch.length < EMPTY * wide * tall;
    if (tall < TALL * rows || !isEdge) continue; // a blurred paragraph is one patch too
    for (const cell of patch) {
      const [x, y] = [(cell % columns) * CELL, Math.floor(cell / columns) * CELL];
      for (let row = Math.max(0, y - CELL); row < Math.min(height, y + 2 * CELL); row++) {
        pixels.fill(255, row * width + Math.max(0, x - CELL), row * width + Math.min(width, x + 2 * CELL));
      }
    }
  }
}
