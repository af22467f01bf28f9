// Reads the ratio of height to width of uploaded pictures, and the colours of the lab's logo.
import { IMAGE_TYPES, type Image as Picture } from '@orvane/contracts';
import { IMAGE_MAX_BYTES, readAsDataUrl } from '../../records/pictures.ts';
import { dataUrl } from '../use-picture-urls.ts';

export const UPLOAD_TYPES: readonly string[] = IMAGE_TYPES;
export const UPLOAD_MAX_BYTES = IMAGE_MAX_BYTES;
export const UPLOAD_REFUSED = 'PNG or JPEG up to 1 MB';

/** The width and height in pixels of the small copy from which the logo's colours are read. */
const SAMPLE_SIDE = 48;

export function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('IMAGE_UNREADABLE'));
    image.src = address;
  });
}

/** Returns the picture's height divided by its width, or 1 if the picture can't be read. */
export async function readImageRatio(file: File): Promise<number> {
  try {
    const { naturalWidth, naturalHeight } = await loadImage(await readAsDataUrl(file));
    return naturalWidth === 0 ? 1 : naturalHeight / naturalWidth;
  } catch {
    return 1;
  }
}

/** Returns red, green, blue and alpha for each pixel of a small copy of the logo. */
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
