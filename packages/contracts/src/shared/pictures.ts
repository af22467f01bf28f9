// Schemas for pictures inside records: the lab's logo, signatures and pictures of letterhead designs.
import { z } from 'zod';
import { upTo } from './text.ts';

/** The accepted picture formats. SVG isn't accepted because it can contain scripts. */
export const IMAGE_TYPES = ['image/png', 'image/jpeg'] as const;

/** The length of 1 MiB in base64. */
export const IMAGE_MAX_BASE64 = 1398104;

const imageShape = z.strictObject({
  type: z.enum(IMAGE_TYPES),
  base64: z
    .string()
    .refine(upTo(IMAGE_MAX_BASE64))
    .regex(/^[A-Za-z0-9+/]*={0,2}$/),
});
export type Image = z.infer<typeof imageShape>;

/** A picture in a save request. Pictures that can't be drawn are refused. */
export const imageSchema = imageShape.refine(image => isDrawable(bytesOf(image)));

/** A picture that can't be drawn becomes null, so that the rest of the server's response stays usable. */
export const heldImageSchema = imageShape.nullable().transform(image => (image && isDrawable(bytesOf(image)) ? image : null));

function bytesOf({ base64 }: Image): Uint8Array {
  let text = '';
  try {
    text = atob(base64);
  } catch {
    // If the text isn't valid base64, the result is an empty picture, which can't be drawn.
  }
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

const BEGINS_WITH: Readonly<Record<Image['type'], readonly number[]>> = {
  'image/png': [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
  'image/jpeg': [0xff, 0xd8, 0xff],
};

/** The type of a picture by its first bytes, whatever its file name says. */
export const imageTypeOf = (bytes: Uint8Array): Image['type'] | undefined =>
  IMAGE_TYPES.find(type => BEGINS_WITH[type].every((byte, at) => bytes[at] === byte));

/**
 * The highest number of pixels allowed in a picture. An A4 page scanned at 600 dpi has 35 million. Larger pictures could fill the
 * computer's memory, even if the file is small.
 */
const MOST_PIXELS = 40_000_000;
/**
 * The longest allowed side of a picture in pixels. JPEG files can't exceed it, but a very narrow PNG picture could be millions of
 * pixels high.
 */
const LONGEST_SIDE = 65_535;

/**
 * Whether a file is a PNG or JPEG that isn't too large to print and show. Its first bytes are checked, because the stated type
 * may be wrong.
 */
export function isDrawable(bytes: Uint8Array): boolean {
  const { width, height } = sizeOf(bytes);
  return imageTypeOf(bytes) !== undefined && width * height * framesOf(bytes) <= MOST_PIXELS && !exceedsLongestSide(bytes);
}

export function exceedsLongestSide(bytes: Uint8Array): boolean {
  const { width, height } = sizeOf(bytes);
  return Math.max(width, height) > LONGEST_SIDE;
}

/**
 * The size in pixels from the file's header, or 0 by 0 if the header is damaged. A damaged picture thus passes the size limits,
 * which does no harm because nothing can draw it.
 */
function sizeOf(bytes: Uint8Array): { width: number; height: number } {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const type = imageTypeOf(bytes);
  if (type === 'image/png' && bytes.length >= 24) return { width: view.getUint32(16), height: view.getUint32(20) };
  const frame = type === 'image/jpeg' ? jpegFrame(bytes) : bytes.length;
  if (frame + 7 > bytes.length) return { width: 0, height: 0 };
  return { width: view.getUint16(frame + 5), height: view.getUint16(frame + 3) };
}

/** The number of frames, which is above 1 for an animated PNG. Browsers ignore the number if it comes after the pixels. */
function framesOf(bytes: Uint8Array): number {
  if (imageTypeOf(bytes) !== 'image/png') return 1;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 8; at + 12 <= bytes.length; at += view.getUint32(at) + 12) {
    const name = String.fromCharCode(...bytes.subarray(at + 4, at + 8));
    if (name === 'acTL') return Math.max(1, view.getUint32(at + 8));
    if (name === 'IDAT') return 1;
  }
  return 1;
}

/** In a JPEG file, the markers from 0xC0 to 0xCF begin a frame header, except these three. */
const JPEG_TABLES = [0xc4, 0xc8, 0xcc];

/**
 * Returns the offset just after the marker of a JPEG's frame header. If the file has no frame header, returns the file's length.
 */
function jpegFrame(bytes: Uint8Array): number {
  for (const { sign, at } of jpegParts(bytes)) {
    if (sign >= 0xc0 && sign <= 0xcf && !JPEG_TABLES.includes(sign)) return at;
  }
  return bytes.length;
}

/**
 * A segment of a JPEG file. It begins at `start` with a marker, whose code is `sign`. The segment's data lies between `at` and
 * `end`.
 */
export interface JpegPart {
  sign: number;
  start: number;
  at: number;
  end: number;
}

/**
 * Reads the segments of a JPEG one after the other. Each begins with a marker. The search for the next marker skips the segment's
 * data, because the data can contain a preview picture with its own markers.
 */
export function* jpegParts(bytes: Uint8Array): Generator<JpegPart> {
  let at = 2;
  while (at < bytes.length) {
    while (at < bytes.length && bytes[at] !== 0xff) at++;
    const start = at;
    while (bytes[at] === 0xff) at++;
    const sign = bytes[at++] ?? 0;
    const standsAlone = sign <= 0x01 || (sign >= 0xd0 && sign <= 0xd9);
    const end = standsAlone ? at : at + Math.max(2, (bytes[at] ?? 0) * 256 + (bytes[at + 1] ?? 0));
    yield { sign, start, at, end };
    at = end;
  }
}
