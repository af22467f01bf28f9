// The design of the letterhead on which reports and invoices are printed. The page is A4, measured in points from the top left
// corner.
import { z } from 'zod';
import { loosen } from '../events/loosen.ts';
import { letterText, upTo, uuid } from '../shared/index.ts';
import { LETTERHEAD_LOGO, mmToPt, unknownFields } from './terms.ts';

const colour = z.string().regex(/^#[0-9a-f]{6}$/);
const point = z.number();
const size = z.number().positive();

/** Accepts a height in points between two limits in millimetres. Small rounding errors are tolerated. */
const heightBetween = (fromMm: number, toMm: number) =>
  z
    .number()
    .min(mmToPt(fromMm) - 1e-9)
    .max(mmToPt(toMm) + 1e-9);

const place = {
  id: z.string().min(1).refine(upTo(40)),
  x: point,
  y: point,
  w: size,
  h: size,
  /** True if users of the letterhead editor can't move or resize the element. */
  locked: z.boolean(),
};

export const letterheadElementSchema = z.discriminatedUnion('kind', [
  z.strictObject({
    kind: z.literal('text'),
    ...place,
    text: letterText(1000, true).refine(text => unknownFields(text).length === 0, 'Names a field that does not exist'),
    font: z.enum(['sans', 'serif', 'mono']),
    size: z.number().min(6).max(72),
    bold: z.boolean(),
    italic: z.boolean(),
    align: z.enum(['left', 'center', 'right']),
    colour,
  }),
  z.strictObject({
    kind: z.literal('picture'),
    ...place,
    assetId: z.union([z.literal(LETTERHEAD_LOGO), uuid]),
    /**
     * The picture's height divided by its width. This ratio stays the same when the picture is resized. If it is 0, height and
     * width can change independently.
     */
    ratio: z.number().min(0),
    opacity: z.number().min(0).max(1),
  }),
  z.strictObject({ kind: z.literal('box'), ...place, fill: colour, radius: z.number().min(0).max(40) }),
  z.strictObject({ kind: z.literal('line'), ...place, colour, thickness: z.number().min(0.25).max(12) }),
]);
export type LetterheadElement = z.infer<typeof letterheadElementSchema>;

export const letterheadBackgroundSchema = z.strictObject({
  /** In `set`, `logo` means that the colours come from the lab's logo, and `custom` that a user chose them. */
  colours: z.strictObject({
    set: z.enum(['teal', 'maroon', 'navy', 'green', 'charcoal', 'logo', 'custom']),
    strong: colour,
    soft: colour,
    paper: colour,
  }),
  page: z.enum(['none', 'tint', 'watermark']),
  watermarkPercent: z.number().min(0).max(30),
  /** The shape along the top edge of the page, in the colour named by `tone`. */
  shape: z.enum(['none', 'band', 'wave', 'diagonal', 'double']),
  /** The height of the shape in millimetres. All other measures of a design are in points. */
  depth: z.number().min(0).max(60),
  tone: z.enum(['soft', 'strong']),
  pattern: z.enum(['none', 'dots', 'lines', 'hex']),
  repeatAtFooter: z.boolean(),
});
export type LetterheadBackground = z.infer<typeof letterheadBackgroundSchema>;

export const letterheadDesignSchema = z.strictObject({
  headerHeight: heightBetween(10, 120),
  footerHeight: heightBetween(0, 80),
  /** True if the paper already has a printed letterhead. If so, space is left for it, and nothing of the design is printed. */
  preprinted: z.boolean(),
  background: letterheadBackgroundSchema,
  /** The elements in drawing order: later ones cover earlier ones. */
  elements: z.array(letterheadElementSchema).max(100),
});
export type LetterheadDesign = z.infer<typeof letterheadDesignSchema>;

/**
 * Like `letterheadDesignSchema`, but drops unknown keys, so that designs from newer servers can be read. All other checks still
 * apply.
 */
export const looseLetterheadDesignSchema = loosen(letterheadDesignSchema);
