import type { GreyPicture } from './pagePixels.ts';

/** How much lighter the paper on both sides of a ruled line is, at least where the line begins. */
const CONTRAST = 20;
const FAINT = 10;
/** At least half of the thickest line. */
const REACH = 7;
const NEAR = 4;
const STEP = 4;
/** What is shorter may be a stroke of a letter, unless it joins two other lines. */
const SURELY_RULED = 130;
const SHORTEST = 20;
const MOST_GAP = 5 * STEP;
/** A line of print has gaps between its letters, a ruled one has hardly any. In a blurred photo, a short word has few. */
const MOST_BROKEN = 0.12;
const SURELY_NO_WORD = 600;
const SHORTEST_DASHED = 200;
const DASH_GAP = 6;
/** Paper is seldom quite flat, but a row of letter strokes wanders more. */
const MOST_LEAN = 0.05;
const MOST_BEND = 0.01;

/** A ruled line: where it is at every STEP pixels of its length. Lines may lean and bend a little, as paper does. */
export interface RuledLine {
  start: number;
  end: number;
  mids: number[];
}

export const midAt = ({ start, mids }: RuledLine, position: number) =>
  mids[Math.min(mids.length - 1, Math.max(0, Math.round((position - start) / STEP)))] as number;

const quantile = (values: number[], share: number) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length * share)] as number;

function transposed({ pixels, width, height }: GreyPicture): GreyPicture {
  const turned = new Uint8ClampedArray(pixels.length);
  for (let y = 0, from = 0; y < height; y++) {
    for (let x = 0; x < width; x++) turned[x * height + y] = pixels[from++] as number;
  }
  return { pixels: turned, width: height, height: width };
}

/** Follows the dark ridges from left to right. Those that go on without a gap are lines. */
function findLevelLines({ pixels, width, height }: GreyPicture): RuledLine[] {
  const found: RuledLine[] = [];
  let open: RuledLine[] = [];
  const column = new Uint8Array(height);

  /** The middles of what may be lines in this column, each with its contrast. */
  function ridgesAt(x: number): Map<number, number> {
    for (let y = 0; y < height; y++) {
      let sum = 0;
      for (let at = y * width + x - 2, to = at + 5; at < to; at++) sum += pixels[at] as number;
      column[y] = sum / 5;
    }
    const ridges = new Map<number, number>();
    for (let y = REACH; y < height - REACH; y++) {
      const ink = column[y] as number;
      if (ink > 255 - FAINT || ink > (column[y - 1] as number) || ink >= (column[y + 1] as number)) continue;
      // Double lines are so close that one may lie where the paper beside the other is looked for.
      const above = Math.max(column[y - REACH] as number, column[y - NEAR] as number);
      const below = Math.max(column[y + REACH] as number, column[y + NEAR] as number);
      const contrast = Math.min(above, below) - ink;
      if (contrast >= FAINT) ridges.set(y, contrast);
    }
    return ridges;
  }

  function close({ start, end, mids }: RuledLine) {
    if (end - start < SHORTEST) return;
    const line = { start, end, mids: mids.slice(0, (end - start) / STEP + 1) };
    const [first, last] = [mids[0] as number, line.mids.at(-1) as number];
    const steps = line.mids.length - 1;
    const isStraight = line.mids.every(
      (mid, index) => Math.abs(mid - first - ((last - first) * index) / steps) <= 2 + MOST_BEND * (end - start),
    );
    if (!isStraight || Math.abs(last - first) > 2 + MOST_LEAN * (end - start)) return;
    const places = Array.from({ length: end - start }, (_, index) => {
      return Math.round(midAt(line, start + index)) * width + start + index;
    });
    const besides = places.map((at) =>
      Math.min(
        Math.max(pixels[at - REACH * width] as number, pixels[at - 2 * REACH * width] ?? 0),
        Math.max(pixels[at + REACH * width] as number, pixels[at + 2 * REACH * width] ?? 0),
      ),
    );
    // Beside the edge of the paper, one side is dark all along. Beside a line there may be letters.
    if (quantile(besides, 0.75) < 255 - CONTRAST) return;
    const inks = places.map((at) => {
      const inkAt = (pixel: number) =>
        ((pixels[pixel - 1] as number) + (pixels[pixel] as number) + (pixels[pixel + 1] as number)) / 3;
      return Math.min(inkAt(at - width), inkAt(at), inkAt(at + width));
    });
    const usual = quantile(inks, 0.5);
    if (usual > 255 - CONTRAST) return;
    const isGap = inks.map((ink) => ink > (255 + usual) / 2);
    const gaps = isGap.filter(Boolean).length;
    const isWhole = gaps <= inks.length * MOST_BROKEN * Math.min(1, inks.length / SURELY_NO_WORD);
    // The gaps of a dashed line are shorter than between words, and no letters' stems go through it.
    const alone = places.map((at) =>
      Math.min(pixels[at - REACH * width] as number, pixels[at + REACH * width] as number),
    );
    const isDashed =
      inks.length >= SHORTEST_DASHED &&
      quantile(alone, 0.15) >= 255 - CONTRAST &&
      !isGap.some((_, index) => index > DASH_GAP && isGap.slice(index - DASH_GAP, index + 1).every(Boolean));
    if (isWhole || isDashed) found.push(line);
  }

  for (let x = STEP; x < width - STEP; x += STEP) {
    const ridges = ridgesAt(x);
    open = open.filter((line) => {
      const before = line.mids.at(-1) as number;
      const middle = Math.round(before);
      const next = [middle, middle - 1, middle + 1, middle - 2, middle + 2].find((y) => ridges.has(y));
      if (next !== undefined) {
        ridges.delete(next);
        line.end = x;
      }
      line.mids.push(next === undefined ? before : (before + next) / 2);
      if (x - line.end <= MOST_GAP) return true;
      close(line);
      return false;
    });
    for (const [y, contrast] of ridges) {
      if (contrast >= CONTRAST) open.push({ start: x, end: x, mids: [y] });
    }
  }
  open.forEach(close);
  return found;
}

export interface RuledLines {
  level: RuledLine[];
  /** These run along y. */
  upright: RuledLine[];
}

/** The lines of tables and forms, without the strokes of letters. */
export function findRuledLines(picture: GreyPicture): RuledLines {
  const level = findLevelLines(picture).filter(({ start, end }) => end - start >= SURELY_RULED);
  const { pixels, width } = picture;

  /** The height of the level line that an upright one runs into at its end `y`. */
  function joinAt(line: RuledLine, y: number, towards: 1 | -1): number | undefined {
    const x = Math.round(midAt(line, y));
    const isInked = (away: number) => {
      const at = (y + away * towards) * width + x;
      return Math.min(pixels[at - 1] as number, pixels[at] as number, pixels[at + 1] as number) <= 255 - CONTRAST;
    };
    return level
      .filter((other) => other.start <= x + REACH && other.end >= x - REACH)
      .map((other) => midAt(other, x))
      .find((height) => {
        const distance = Math.round((height - y) * towards);
        if (Math.abs(distance) > 2 * REACH) return false;
        return Array.from({ length: Math.max(0, distance) }, (_, away) => away).every(isInked);
      });
  }
  const upright = findLevelLines(transposed(picture)).filter((line) => {
    if (line.end - line.start >= SURELY_RULED) return true;
    const [top, bottom] = [joinAt(line, line.start, -1), joinAt(line, line.end, 1)];
    return top !== undefined && bottom !== undefined && bottom - top > 2 * REACH; // a letter crosses one line, not two
  });
  return { level, upright };
}

/** Whitens a line, but for where letters stand on it, hang from it or cross it, as the "g" in an underlined "mg" does. */
function eraseLine({ pixels, width, height }: GreyPicture, line: RuledLine, isUpright: boolean, isDouble: boolean) {
  const [along, across] = isUpright ? [width, 1] : [1, width];
  const length = isUpright ? height : width;
  function pixelAt(at: number): number {
    const middle = at * along + Math.round(midAt(line, at)) * across;
    const near = [middle, middle - across, middle + across];
    return near.reduce((darkest, pixel) => ((pixels[pixel] ?? 255) < (pixels[darkest] ?? 255) ? pixel : darkest));
  }
  const isInked = (at: number) => at > 0 && at < length - 1 && (pixels[pixelAt(at)] as number) < 255 - 2 * CONTRAST;
  let { start, end } = line;
  while (line.start - start < 2 * REACH && isInked(start - 1)) start--;
  while (end - line.end < 2 * REACH && isInked(end + 1)) end++;

  const places = Array.from({ length: end - start + 1 }, (_, index) => pixelAt(start + index)).filter(
    (pixel) => (pixels[pixel] ?? 255) <= 255 - FAINT,
  );
  const widths = places.map((middle) => {
    const edge = (255 + (pixels[middle] as number)) / 2;
    const reach = (towards: 1 | -1) => {
      let away = 0;
      while (away <= REACH && (pixels[middle + (away + 1) * towards * across] ?? 255) < edge) away++;
      return away;
    };
    return { middle, before: reach(-1), after: reach(1) };
  });
  const thickness = widths.map(({ before, after }) => before + after);
  const most = quantile(thickness, 0.5) + (isDouble ? REACH : 1); // double lines run together here and there
  for (const { middle, before, after } of widths) {
    if (before + after > most) continue;
    for (let away = -before - 2; away <= after + 2; away++) pixels[middle + away * across] = 255;
  }
}

export function eraseRuledLines(picture: GreyPicture, { level, upright }: RuledLines): void {
  for (const lines of [level, upright]) {
    for (const line of lines) {
      const { start, mids } = line;
      const isDouble = lines.some(
        (other) => other !== line && Math.abs(midAt(other, start) - (mids[0] as number)) <= REACH + NEAR,
      );
      eraseLine(picture, line, lines === upright, isDouble);
    }
  }
  // Where two lines cross, each was taken for a letter on the other.
  for (const line of level) {
    for (const other of upright) {
      const x = Math.round(midAt(other, midAt(line, line.start)));
      const y = Math.round(midAt(line, x));
      if (x < line.start - REACH || x > line.end + REACH || y < other.start - REACH || y > other.end + REACH) continue;
      for (let row = Math.max(0, y - NEAR); row <= Math.min(picture.height - 1, y + NEAR); row++) {
        picture.pixels.fill(255, row * picture.width + Math.max(0, x - NEAR), row * picture.width + x + NEAR + 1);
      }
    }
  }
}
