import { failureText, PlatformFailure } from '../failure';
import type { Canvas, CanvasArea, Drawn } from '../platform';
import { elementWithin } from '../view/measure';
import { blobOf, register } from './fileStore';

/** Pictures are exported at up to three times their drawn size, and should be sharp then. */
const PIXELS_PER_UNIT = 3;

/** One unit of the drawing is one CSS pixel. A canvas that changed its size since the last call is empty, as on any phone. */
export function createCanvas(page: Drawn, id: string): Canvas | undefined {
  const element = elementWithin(page, id);
  if (!(element instanceof HTMLCanvasElement)) return undefined;
  const context = element.getContext('2d');
  if (!context) return undefined;

  const { offsetWidth: width, offsetHeight: height } = element;
  if (element.width !== width * PIXELS_PER_UNIT || element.height !== height * PIXELS_PER_UNIT) {
    element.width = width * PIXELS_PER_UNIT;
    element.height = height * PIXELS_PER_UNIT;
    context.scale(PIXELS_PER_UNIT, PIXELS_PER_UNIT);
  }
  return { context, width, height, loadImage, exportPng: (area) => exportPng(element, area) };
}

/** By way of its file: a picture drawn straight from another origin would forbid the export. */
async function loadImage(path: string): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(await blobOf(path));
  try {
    const image = new Image();
    image.src = url;
    await image.decode();
    return image;
  } catch {
    throw new PlatformFailure(`image:fail cannot read ${path}`);
  } finally {
    URL.revokeObjectURL(url);
  }
}

async function exportPng(source: HTMLCanvasElement, { x, y, width, height, destWidth, destHeight }: CanvasArea) {
  const target = document.createElement('canvas');
  target.width = destWidth;
  target.height = destHeight;
  const [left, top, wide, high] = [x, y, width, height].map((length) => length * PIXELS_PER_UNIT) as [
    number,
    number,
    number,
    number,
  ];
  try {
    target.getContext('2d')?.drawImage(source, left, top, wide, high, 0, 0, destWidth, destHeight);
    const picture = await new Promise<Blob | null>((resolve) => target.toBlob(resolve, 'image/png'));
    if (picture) return register(picture, 'picture.png');
  } catch (failure) {
    throw new PlatformFailure(`canvas:fail ${failureText(failure)}`);
  }
  throw new PlatformFailure('canvas:fail the picture has no size');
}
