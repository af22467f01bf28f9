// Pictures as they travel inside records: the lab's logo, signatures and pictures of letterhead designs.
import { z } from 'zod';
import { upTo } from './text.ts';

/** SVG is left out on purpose: such a file may hold a script. */
export const IMAGE_TYPES = ['image/png', 'image/jpeg'] as const;

/** The base64 length of 1 MiB. */
export const IMAGE_MAX_BASE64 = 1398104;

const imageShape = z.strictObject({
  type: z.enum(IMAGE_TYPES),
  base64: z
    .string()
    .refine(upTo(IMAGE_MAX_BASE64))
    .regex(/^[A-Za-z0-9+/]*={0,2}$/),
});
export type Image = z.infer<typeof imageShape>;

/** A picture that somebody saves. */
export const imageSchema = imageShape.refine(image => isDrawable(bytesOf(image)));

/** A picture in a record that the server holds. One that can't be drawn is as none: the rest of the record is still needed. */
export const heldImageSchema = imageShape.nullable().transform(image => (image && isDrawable(bytesOf(image)) ? image : null));

function bytesOf({ base64 }: Image): Uint8Array {
  let text = '';
  try {
    text = atob(base64);
  } catch {
    // Nothing can draw it.
  }
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

const BEGINS_WITH: Readonly<Record<Image['type'], readonly number[]>> = {
  'image/png': [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
  'image/jpeg': [0xff, 0xd8, 0xff],
};

/** What a picture is by its first bytes, whatever its name says. */
export const imageTypeOf = (bytes: Uint8Array): Image['type'] | undefined =>
  IMAGE_TYPES.find(type => BEGINS_WITH[type].every((byte, at) => bytes[at] === byte));

/** An A4 page scanned at 600 dots an inch has 35 million. A few bytes can claim more than a computer can hold. */
const MOST_PIXELS = 40_000_000;
/** As in every JPEG. A PNG of 76 kB can be one pixel wide and 39 million high. */
const LONGEST_SIDE = 65_535;

/** Whether a picture can be drawn, on paper or in a window, which shows other kinds too, whatever type they are said to be. */
export function isDrawable(bytes: Uint8Array): boolean {
  const { width, height } = sizeOf(bytes);
  return imageTypeOf(bytes) !== undefined && width * height * framesOf(bytes) <= MOST_PIXELS && !isTooLong(bytes);
}

export function isTooLong(bytes: Uint8Array): boolean {
  const { width, height } = sizeOf(bytes);
  return Math.max(width, height) > LONGEST_SIDE;
}

/** In pixels, as said before the first of them. Nothing draws a picture that doesn't say it. */
function sizeOf(bytes: Uint8Array): { width: number; height: number } {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const type = imageTypeOf(bytes);
  if (type === 'image/png' && bytes.length >= 24) return { width: view.getUint32(16), height: view.getUint32(20) };
  const frame = type === 'image/jpeg' ? jpegFrame(bytes) : bytes.length;
  if (frame + 7 > bytes.length) return { width: 0, height: 0 };
  return { width: view.getUint16(frame + 5), height: view.getUint16(frame + 3) };
}

/** Of a PNG that moves: browsers draw them in turn for as long as it is seen. They believe the number that stands before the first pixels. */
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

/** Three of the signs from 0xC0 to 0xCF begin tables, the others the frame. */
const JPEG_TABLES = [0xc4, 0xc8, 0xcc];

/** Behind the sign that begins the frame of a JPEG. */
function jpegFrame(bytes: Uint8Array): number {
  for (const { sign, at } of jpegParts(bytes)) {
    if (sign >= 0xc0 && sign <= 0xcf && !JPEG_TABLES.includes(sign)) return at;
  }
  return bytes.length;
}

/** A part of a JPEG, with where its sign begins, where that ends, and where the part does. */
export interface JpegPart {
  sign: number;
  start: number;
  at: number;
  end: number;
}

/** Goes from part to part as decoders do: a preview inside has parts too. */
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
