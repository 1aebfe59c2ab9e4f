import type { GreyPicture } from './pagePixels.ts';
import { midAt, type RuledLines } from './ruledLines.ts';

const INK = 190;
/** The engine judges a gap by the others of its line, so cells stand hardly further apart than words. */
const WORD_GAP = 0.4;
const CELL_GAP = 0.55;
/** Ruled lines are gone here, but for their frayed edges. */
const FRAY = 2;
const LOWEST_ROW = 12;
const SPECK = 3;
/** Between two lines without upright ones there may be ordinary text. */
const LEAST_COLUMNS = 3;

/** A line of text in a cell. */
interface TextLine {
  left: number;
  right: number;
  top: number;
  bottom: number;
  baseline: number;
  /** How far its first word reaches. */
  firstWordEnd: number;
}

interface Cell {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Runs of true values, as [from, to). Gaps shorter than `gap` are part of a run. */
function runs(length: number, isIn: (index: number) => boolean, gap: number): [number, number][] {
  const found: [number, number][] = [];
  for (let index = 0; index < length; index++) {
    if (!isIn(index)) continue;
    const last = found.at(-1);
    if (last && index - last[1] < gap) last[1] = index + 1;
    else found.push([index, index + 1]);
  }
  return found;
}

function inkOf({ pixels, width }: GreyPicture, { left, right, top, bottom }: Cell) {
  const byRow = new Uint16Array(Math.max(0, bottom - top));
  const byColumn = new Uint16Array(Math.max(0, right - left));
  for (let y = top; y < bottom; y++) {
    for (let x = left; x < right; x++) {
      if ((pixels[y * width + x] as number) > INK) continue;
      byRow[y - top] = (byRow[y - top] as number) + 1;
      byColumn[x - left] = (byColumn[x - left] as number) + 1;
    }
  }
  return { byRow, byColumn };
}

/** Where a line's letters stand: below it the ink thins out most. */
function baselineOf(byRow: Uint16Array, from: number, to: number): number {
  let best = { y: to, drop: 0 };
  for (let y = Math.floor((from + to) / 2); y < to; y++) {
    const drop = (byRow[y] as number) - (byRow[y + 2] ?? 0);
    if (drop > best.drop) best = { y: y + 1, drop };
  }
  return best.y;
}

/** Undefined where the lines cannot be told apart for sure: none may be lost. */
function textLinesOf(picture: GreyPicture, cell: Cell): TextLine[] | undefined {
  const { byRow } = inkOf(picture, cell);
  const bandsWith = (gap: number) =>
    runs(byRow.length, (y) => (byRow[y] as number) > 0, gap).filter(([from, to]) => to - from > SPECK);
  const tallestOf = (bands: [number, number][]) => Math.max(0, ...bands.map(([from, to]) => to - from));
  const bands = bandsWith(Math.max(3, tallestOf(bandsWith(3)) * 0.15)); // the dot of an "İ" belongs to its letter
  const tallest = tallestOf(bands);
  if (bands.some(([from, to]) => to - from < tallest / 2)) return undefined;
  return bands.map(([from, to]) => {
    const [top, bottom] = [cell.top + from - 2, cell.top + to + 2];
    const { byColumn } = inkOf(picture, { ...cell, top, bottom });
    const words = runs(byColumn.length, (x) => (byColumn[x] as number) > 0, (to - from) * 0.3);
    return {
      left: cell.left + (words[0]?.[0] ?? 0),
      right: cell.left + (words.at(-1)?.[1] ?? 0),
      top,
      bottom,
      baseline: cell.top + baselineOf(byRow, from, to),
      firstWordEnd: cell.left + (words[0]?.[1] ?? 0),
    };
  });
}

/** The rows of ruled tables, each with its cells. */
function rowsOf(picture: GreyPicture, { level, upright }: RuledLines): Cell[][] {
  const byHeight = level.toSorted((a, b) => midAt(a, a.start) - midAt(b, b.start));
  return byHeight.flatMap((upper, index) => {
    const lower = byHeight.slice(index + 1).find((line) => {
      const shared = Math.min(line.end, upper.end) - Math.max(line.start, upper.start);
      return shared > 0.8 * (upper.end - upper.start);
    });
    // The lower one of a double line begins the row.
    if (!lower || midAt(lower, lower.start) - midAt(upper, lower.start) < LOWEST_ROW) return [];
    const [start, end] = [Math.max(upper.start, lower.start), Math.min(upper.end, lower.end)];
    const cell = (left: number, right: number): Cell => ({
      left: Math.round(left) + FRAY,
      right: Math.round(right) - FRAY,
      top: Math.round(Math.max(midAt(upper, left), midAt(upper, right))) + FRAY,
      bottom: Math.round(Math.min(midAt(lower, left), midAt(lower, right))) - FRAY,
    });
    const middle = Math.round((midAt(upper, start) + midAt(lower, start)) / 2);
    const borders = upright
      .filter((line) => line.start <= middle && line.end >= middle)
      .map((line) => midAt(line, middle))
      .filter((x) => x > start + LOWEST_ROW && x < end - LOWEST_ROW)
      .sort((a, b) => a - b);
    if (borders.length > 0) return [[start, ...borders].map((left, at) => cell(left, borders[at] ?? end))];
    // Without upright lines, the columns part where a gap is wider than between words.
    const whole = cell(start, end);
    const { byColumn } = inkOf(picture, whole);
    const height = Math.min(...(textLinesOf(picture, whole) ?? []).map(({ top, bottom }) => bottom - top));
    const columns = runs(byColumn.length, (x) => (byColumn[x] as number) > 0, height * 0.8);
    if (columns.length < LEAST_COLUMNS) return [];
    return [columns.map(([from, to]) => ({ ...whole, left: whole.left + from, right: whole.left + to }))];
  });
}

/** A line goes on in the next one when that one's first word had no more room in it. */
function isWrapped(lines: TextLine[], cell: Cell): boolean {
  const padding = Math.min(...lines.map(({ left }) => left)) - cell.left;
  return lines.every(({ right, top, bottom }, index) => {
    const next = lines[index + 1];
    return !next || right + bottom - top + next.firstWordEnd - next.left > cell.right - padding;
  });
}

/**
 * Text that wraps inside the cells of a row is set as one line, since the engine reads straight across the page and
 * would mix it with the other cells. A row where most cells have several lines is a list, and stays as it is.
 */
export function unwrapCells(picture: GreyPicture, lines: RuledLines): GreyPicture {
  const rows = rowsOf(picture, lines).flatMap((cells) => {
    const texts = cells.flatMap((cell) => {
      const text = textLinesOf(picture, cell);
      return text && isWrapped(text, cell) ? [text] : [];
    });
    const filled = texts.filter((text) => text.length > 0);
    const single = filled.filter((text) => text.length === 1);
    const isEntry = texts.length === cells.length && filled.length > 1 && single.length >= filled.length / 2;
    return isEntry ? [{ cells, texts }] : [];
  });
  if (rows.length === 0) return picture;

  const set = rows.map(({ cells, texts }) => {
    const size = Math.max(...texts.flat().map(({ top, bottom }) => bottom - top));
    let x = (cells[0] as Cell).left;
    const pieces = texts.flatMap((text) =>
      text.map((line, index) => {
        const at = x;
        x += line.right - line.left + Math.round(size * (index === text.length - 1 ? CELL_GAP : WORD_GAP));
        return { line, at };
      }),
    );
    return { cells, pieces, right: x };
  });
  const { height } = picture;
  const width = Math.max(picture.width, ...set.map(({ right }) => right + LOWEST_ROW));
  const pixels = new Uint8ClampedArray(width * height).fill(255);
  for (let y = 0; y < height; y++) {
    pixels.set(picture.pixels.subarray(y * picture.width, (y + 1) * picture.width), y * width);
  }
  for (const { cells } of set) {
    for (const { left, right, top, bottom } of cells) {
      for (let y = top; y < bottom; y++) pixels.fill(255, y * width + left, y * width + right);
    }
  }
  for (const { cells, pieces } of set) {
    const ascent = Math.max(...pieces.map(({ line }) => line.baseline - line.top));
    const baseline = Math.max(...cells.map(({ top }) => top)) + ascent;
    for (const { line, at } of pieces) {
      for (let y = line.top; y < line.bottom; y++) {
        const from = y * picture.width;
        const to = y - line.baseline + baseline;
        if (to < 0 || to >= height) continue;
        pixels.set(picture.pixels.subarray(from + line.left, from + line.right), to * width + at);
      }
    }
  }
  return { pixels, width, height };
}
