import type { ViewCapture } from '../contract.ts';
import { files } from './files.ts';

const SCALE = 3;

/** Null for a picture that does not load: the rest is still worth sharing. */
async function toDataUrl(image: HTMLImageElement): Promise<string | null> {
  try {
    await image.decode();
    return drawScaled(image, image.width, image.height).toDataURL();
  } catch {
    return null;
  }
}

function drawScaled(image: HTMLImageElement, width: number, height: number): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: width * SCALE, height: height * SCALE });
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** An SVG image loads nothing, so the copy carries its computed styles and its pictures inline. */
async function selfContainedCopy(element: HTMLElement): Promise<HTMLElement> {
  const copy = element.cloneNode(true) as HTMLElement;
  const copies = [copy, ...copy.querySelectorAll<HTMLElement>('*')];
  const inlined = [element, ...element.querySelectorAll('*')].map(async (original, index) => {
    const twin = copies[index] as HTMLElement;
    const style = getComputedStyle(original);
    // The content security policy blocks `setAttribute('style')`, but not `cssText`.
    twin.style.cssText = Array.from(style, (name) => `${name}:${style.getPropertyValue(name)}`).join(';');
    if (!(original instanceof HTMLImageElement)) return;
    const address = await toDataUrl(original);
    if (address) twin.setAttribute('src', address);
    else twin.remove();
  });
  await Promise.all(inlined);
  return copy;
}

export const viewCapture: ViewCapture = {
  async capturePng(element) {
    const { offsetWidth: width, offsetHeight: height } = element;
    const markup = new XMLSerializer().serializeToString(await selfContainedCopy(element));
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><foreignObject width="100%" height="100%">${markup}</foreignObject></svg>`;
    const image = new Image();
    image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`; // a `blob:` URL would taint the canvas
    await image.decode();
    const png = await new Promise<Blob | null>((resolve) => drawScaled(image, width, height).toBlob(resolve));
    if (!png) throw new Error('The view could not be encoded');
    return files.keep(png, 'velmora.png', { temporary: true });
  },
};
