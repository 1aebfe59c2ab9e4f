import { renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { encode } from 'uqr';
import { findChromium } from './findChromium.ts';

type Rgb = readonly [red: number, green: number, blue: number];

/** Width and height must be even. */
export interface Picture {
  width: number;
  height: number;
  colorAt(x: number, y: number): Rgb;
}

const BLACK: Rgb = [0, 0, 0];
const WHITE: Rgb = [255, 255, 255];

/** One frame in YUV 4:2:0, BT.601. */
function toYuv({ width, height, colorAt }: Picture): Buffer {
  const area = width * height;
  const planes = Buffer.alloc(area * 1.5);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const [red, green, blue] = colorAt(x, y);
      planes[y * width + x] = 16.5 + 0.257 * red + 0.504 * green + 0.098 * blue;
      const chroma = area + (y >> 1) * (width / 2) + (x >> 1);
      planes[chroma] = 128.5 - 0.148 * red - 0.291 * green + 0.439 * blue;
      planes[chroma + area / 4] = 128.5 + 0.439 * red - 0.368 * green - 0.071 * blue;
    }
  }
  return planes;
}

// One file a process: a worker has its own browser and runs one journey at a time.
const film = join(tmpdir(), `velmora-camera-${process.pid}.y4m`);
process.once('exit', () => rmSync(film, { force: true }));

/**
 * For `test.use(withFakeCamera)` at the top of a file. Call `showToCamera` before the camera opens: until then each
 * journey sees a bare wall.
 */
export const withFakeCamera = {
  permissions: ['notifications', 'screen-wake-lock', 'camera'],
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`],
  },
};

/** Writes the Y4M file that the camera plays in a loop from its next opening on. */
export function showToCamera(frames: Picture | Picture[], framesPerSecond = 10): void {
  const all = [frames].flat();
  const header = `YUV4MPEG2 W${all[0]?.width} H${all[0]?.height} F${framesPerSecond}:1 Ip A1:1 C420jpeg\n`;
  const parts = all.flatMap((frame) => [Buffer.from('FRAME\n'), toYuv(frame)]);
  // Renamed into place: a camera that is open goes on with the old file.
  writeFileSync(`${film}.new`, Buffer.concat([Buffer.from(header), ...parts]));
  renameSync(`${film}.new`, film);
}

/** What each journey begins with, since the worker's last one may have left a code before the camera. */
export const showBareWall = (): void => showToCamera({ width: 64, height: 48, colorAt: () => [200, 200, 200] });

/** Rows of dark and light modules, centred on white. */
function drawModules(rows: boolean[][], moduleWidth: number, moduleHeight: number): Picture {
  const left = (640 - (rows[0]?.length ?? 0) * moduleWidth) >> 1;
  const top = (480 - rows.length * moduleHeight) >> 1;
  const isDark = (x: number, y: number) =>
    rows[Math.floor((y - top) / moduleHeight)]?.[Math.floor((x - left) / moduleWidth)];
  return { width: 640, height: 480, colorAt: (x, y) => (isDark(x, y) ? BLACK : WHITE) };
}

export function qrPicture(text: string): Picture {
  const { data, size } = encode(text);
  const side = Math.floor(360 / size);
  return drawModules(data, side, side);
}

const LEFT_DIGITS = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ');
/** The first digit is told by which of the next six are mirrored. */
const MIRRORED = '000000 001011 001101 001110 010011 011001 011100 010101 010110 011010'.split(' ');

/** An EAN-13 barcode. The last of the 13 digits must be the check digit. */
export function barcodePicture(code: string): Picture {
  const [first = 0, ...digits] = [...code].map(Number);
  const bars = (pattern = '') => [...pattern].map((module) => module === '1');
  const drawn = digits.map((digit, i) => {
    const left = bars(LEFT_DIGITS[digit]);
    const right = left.map((isDark) => !isDark);
    if (i >= 6) return right;
    return MIRRORED[first]?.[i] === '1' ? right.reverse() : left;
  });
  return drawModules(
    [[bars('101'), ...drawn.slice(0, 6), bars('01010'), ...drawn.slice(6), bars('101')].flat()],
    4,
    200,
  );
}

/** A plate of something orange on a table. */
export const mealPicture: Picture = {
  width: 640,
  height: 480,
  colorAt(x, y) {
    const distance = Math.hypot(x - 320, y - 240);
    if (distance < 140) return [226, 134, 52];
    return distance < 200 ? [245, 243, 238] : [150, 112, 80];
  },
};
