import { expect, test } from 'vitest';
import { cleanPage } from './cleanPage.ts';

const WIDTH = 800;
type Stroke = [left: number, top: number, width: number, height: number];

/** A page with dark strokes, which sink by `slope` from left to right. */
function draw(strokes: Stroke[], slope = 0) {
  const pixels = new Uint8ClampedArray(WIDTH * 400).fill(252);
  for (const [left, top, width, height] of strokes) {
    for (let x = left; x < left + width; x++) {
      for (let y = top; y < top + height; y++) pixels[Math.round(y + x * slope) * WIDTH + x] = 40;
    }
  }
  return { pixels, width: WIDTH, height: 400 };
}
const inkOf = ({ pixels }: { pixels: Uint8ClampedArray }) => pixels.filter((value) => value < 128).length;

const FRAME: Stroke[] = [
  [50, 100, 700, 3],
  [50, 140, 700, 3],
  [50, 100, 3, 43],
  [400, 100, 3, 43],
  [747, 100, 3, 43],
];

test.each([0, 0.01, -0.02])('the lines of a table vanish at a slope of %s', (slope) => {
  expect(inkOf(cleanPage(draw(FRAME, slope)))).toBeLessThan(30);
});

test.each<{ letters: Stroke[]; why: string }>([
  {
    letters: [
      [200, 110, 3, 22],
      [212, 110, 3, 22],
    ],
    why: '"l" and "I" in a cell',
  },
  { letters: [[200, 120, 24, 3]], why: 'a dash' },
  {
    letters: Array.from({ length: 20 }, (_, at) => 100 + 14 * at).flatMap((x): Stroke[] => [
      [x, 112, 11, 3],
      [x, 120, 11, 3],
      [x, 128, 11, 3],
      [x, 112, 3, 19],
      [x + 8, 112, 3, 19],
    ]),
    why: 'a row of digits',
  },
])('$why stay', ({ letters }) => {
  expect(inkOf(cleanPage(draw([...FRAME, ...letters])))).toBeGreaterThanOrEqual(inkOf(draw(letters)));
});

test('a dashed line vanishes', () => {
  const dashes = Array.from({ length: 80 }, (_, at): Stroke => [60 + 8 * at, 200, 5, 2]);
  expect(inkOf(cleanPage(draw(dashes)))).toBe(0);
});

test('letters that stand on a line or cross it stay whole', () => {
  const letters: Stroke[] = [
    [300, 178, 4, 22],
    [320, 190, 4, 24],
  ];
  const ink = inkOf(cleanPage(draw([[50, 200, 700, 3], ...letters])));
  expect(ink).toBeGreaterThanOrEqual(inkOf(draw(letters)));
  expect(ink).toBeLessThan(inkOf(draw(letters)) + 40);
});

test('the dark rim around a sheet vanishes, and a paragraph whose letters run together stays', () => {
  const paragraph: Stroke[] = [[150, 80, 500, 240]];
  const rim: Stroke[] = [
    [20, 10, 24, 380],
    [20, 10, 750, 24],
    [746, 10, 24, 380],
  ];
  expect(inkOf(cleanPage(draw([...rim, ...paragraph])))).toBe(inkOf(draw(paragraph)));
});
