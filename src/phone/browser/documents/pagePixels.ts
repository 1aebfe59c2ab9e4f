/** One byte a pixel, row by row. */
export interface GreyPicture {
  pixels: Uint8ClampedArray<ArrayBuffer>;
  width: number;
  height: number;
}

const INK_BELOW = 170;
const MOST_TILT = 15;
const MOST_INK_POINTS = 40_000;
/** A line of pixels with less ink has only specks. */
const SPECKS = 8;

/** Divides a picture by its blurred copy, which removes shadows. Light text on a dark ground is inverted first. */
export function evenOut(grey: Uint8ClampedArray, blurred: Uint8ClampedArray): Uint8ClampedArray<ArrayBuffer> {
  let skew = 0; // ink is what lies far from its surroundings
  for (let i = 0; i < grey.length; i += 7) skew += ((grey[i] as number) - (blurred[i] as number)) ** 3;
  const even = new Uint8ClampedArray(grey.length);
  const flip = skew > 0 ? 255 : 0;
  for (let i = 0; i < grey.length; i++) {
    even[i] = (255 * (((grey[i] as number) ^ flip) + 1)) / (((blurred[i] as number) ^ flip) + 1);
  }
  return even;
}

/** The slope of the text's lines in degrees, read as rows and as columns, and which of the two is sharper. */
export function findTilt({ pixels, width, height }: GreyPicture) {
  const inkCount = pixels.reduce((count, value) => count + Number(value < INK_BELOW), 0);
  const every = Math.ceil(inkCount / MOST_INK_POINTS);
  const points: [x: number, y: number][] = [];
  for (let i = 0, seen = 0; i < pixels.length; i++) {
    if ((pixels[i] as number) < INK_BELOW && seen++ % every === 0) points.push([i % width, Math.floor(i / width)]);
  }

  const reach = width + height;
  /** How much ink lies on each line of this slope. */
  function inkAcross(degrees: number): Int32Array {
    const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)];
    const lines = new Int32Array(reach);
    for (const [x, y] of points) {
      const line = (reach + y * cos - x * sin) >> 2;
      lines[line] = (lines[line] as number) + 1;
    }
    return lines;
  }
  /** How sharply the ink changes from one line to the next. */
  const contrastOf = (lines: Int32Array) =>
    lines.reduce((total, ink, line) => total + (ink - (lines[line - 2] ?? 0)) ** 2, 0);
  const sharpness = (degrees: number) => contrastOf(inkAcross(degrees));
  /** The same without the few darkest lines, which are the rules of a table or the edges of the paper. */
  function textSharpness(degrees: number): number {
    const lines = inkAcross(degrees);
    const inked = lines.filter((ink) => ink > SPECKS).sort();
    const most = inked[Math.floor(inked.length * 0.9)] ?? 0;
    return contrastOf(lines.map((ink) => Math.min(ink, most)));
  }
  function sharpest(around: number) {
    let best = { tilt: 0, sharpness: sharpness(around) };
    for (let tilt = -MOST_TILT; tilt <= MOST_TILT; tilt += 0.5) {
      const found = sharpness(around + tilt);
      if (found > best.sharpness) best = { tilt, sharpness: found };
    }
    return best;
  }
  const [rows, columns] = [sharpest(0), sharpest(90)];
  return {
    rows: rows.tilt,
    columns: columns.tilt,
    isSideways: textSharpness(90 + columns.tilt) > textSharpness(rows.tilt),
    hasInk: inkCount > 0,
  };
}
