// Pictures as they travel inside records: the lab's logo, signatures and pictures of letterhead designs.
import { z } from 'zod';
import { upTo } from './text.ts';

/** SVG is left out on purpose: such a file may hold a script. */
export const IMAGE_TYPES = ['image/png', 'image/jpeg'] as const;

/** The base64 length of 1 MiB. */
export const IMAGE_MAX_BASE64 = 1398104;

export const imageSchema = z.strictObject({
  type: z.enum(IMAGE_TYPES),
  base64: z
    .string()
    .refine(upTo(IMAGE_MAX_BASE64))
    .regex(/^[A-Za-z0-9+/]*={0,2}$/),
});
export type Image = z.infer<typeof imageSchema>;

const BEGINS_WITH: Readonly<Record<Image['type'], readonly number[]>> = {
  'image/png': [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
  'image/jpeg': [0xff, 0xd8, 0xff],
};

/** What a picture is by its first bytes, whatever its name says. */
export const imageTypeOf = (bytes: Uint8Array): Image['type'] | undefined =>
  IMAGE_TYPES.find(type => BEGINS_WITH[type].every((byte, at) => bytes[at] === byte));

/** How much of a picture `imageTypeOf` and `hasUsableSides` look at. */
export const IMAGE_HEAD_BYTES = 24;

/** The upper halves of a PNG's width and height. */
const BEYOND_16_BITS = [16, 17, 20, 21];

/**
 * Whether both sides have at most 65,535 pixels, as in every JPEG. A PNG of 76 kB can be one pixel wide and 39 million high,
 * and takes all memory where it is drawn.
 */
export const hasUsableSides = (bytes: Uint8Array): boolean =>
  imageTypeOf(bytes) !== 'image/png' || BEYOND_16_BITS.every(at => !bytes[at]);
