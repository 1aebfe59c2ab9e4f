import { expect, test } from 'vitest';
import { cardPictures } from './cardPictures.ts';

const WIDTH = 286;
const HEIGHT = 224;

const linear = (channel: number) => (channel <= 10 ? channel / 255 / 12.92 : ((channel / 255 + 0.055) / 1.055) ** 2.4);

/** The contrast of white text at the picture's brightest point. */
async function leastContrast(address: string): Promise<number> {
  const image = new Image(WIDTH, HEIGHT);
  image.src = address;
  await image.decode();
  const context = new OffscreenCanvas(WIDTH, HEIGHT).getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.drawImage(image, 0, 0, WIDTH, HEIGHT);
  const { data } = context.getImageData(0, 0, WIDTH, HEIGHT);
  let brightest = 0;
  for (let at = 0; at < data.length; at += 4) {
    const [red = 0, green = 0, blue = 0] = data.subarray(at, at + 3);
    brightest = Math.max(brightest, 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue));
  }
  return 1.05 / (brightest + 0.05);
}

test.each(Object.entries(cardPictures))('white text can be read anywhere on the picture "%s"', async (_, address) => {
  expect(await leastContrast(address)).toBeGreaterThanOrEqual(4.5);
});
