import type { GreyPicture } from './pagePixels.ts';

const CELL = 4;
const DARK = 238;
/** The share of the picture's side over which no word stretches. */
const LONG = 0.4;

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
    let [left, right] = [columns, 0];
    for (let next = 0; next < patch.length; next++) {
      const cell = patch[next] as number;
      const x = cell % columns;
      left = Math.min(left, x);
      right = Math.max(right, x);
      for (const near of [x && cell - 1, x < columns - 1 && cell + 1, cell - columns, cell + columns]) {
        if (near && isDark[near]) {
          isDark[near] = 0;
          patch.push(near);
        }
      }
    }
    const tall = Math.floor((patch.at(-1) as number) / columns) - Math.floor(seed / columns);
    if (right - left < LONG * columns && tall < LONG * rows) continue;
    for (const cell of patch) {
      const [x, y] = [(cell % columns) * CELL, Math.floor(cell / columns) * CELL];
      for (let row = Math.max(0, y - CELL); row < Math.min(height, y + 2 * CELL); row++) {
        pixels.fill(255, row * width + Math.max(0, x - CELL), row * width + Math.min(width, x + 2 * CELL));
      }
    }
  }
}
