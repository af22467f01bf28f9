// Reads chosen pictures and the lab's logo in the window: their shape and their colours.
import { IMAGE_TYPES, type Image as Picture } from '@orvane/contracts';
import { dataUrlOf, IMAGE_MAX_BYTES } from '../../records/pictures.ts';
import { dataUrl } from '../use-picture-urls.ts';

export const UPLOAD_TYPES: readonly string[] = IMAGE_TYPES;
export const UPLOAD_MAX_BYTES = IMAGE_MAX_BYTES;
export const UPLOAD_REFUSED = 'PNG or JPEG up to 1 MB';

/** The logo's colours are taken from a square with this many pixels a side. */
const SAMPLE_SIDE = 48;

export function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('IMAGE_UNREADABLE'));
    image.src = address;
  });
}

/** Height by width; square when nobody can tell. */
export async function readImageRatio(file: File): Promise<number> {
  try {
    const { naturalWidth, naturalHeight } = await loadImage(await dataUrlOf(file));
    return naturalWidth === 0 ? 1 : naturalHeight / naturalWidth;
  } catch {
    return 1;
  }
}

/** Red, green, blue and alpha of each pixel of a small copy. */
export async function readLogoPixels(logo: Picture): Promise<Uint8ClampedArray> {
  const image = await loadImage(dataUrl(logo));
  const canvas = document.createElement('canvas');
  canvas.width = SAMPLE_SIDE;
  canvas.height = SAMPLE_SIDE;
  const context = canvas.getContext('2d');
  if (!context) return new Uint8ClampedArray(SAMPLE_SIDE * SAMPLE_SIDE * 4);
  context.drawImage(image, 0, 0, SAMPLE_SIDE, SAMPLE_SIDE);
  return context.getImageData(0, 0, SAMPLE_SIDE, SAMPLE_SIDE).data;
}
