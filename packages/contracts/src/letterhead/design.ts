// A letterhead design: what reports and invoices print on, an A4 page in points measured from its top left corner.
import { z } from 'zod';
import { loosen } from '../events/loosen.ts';
import { letterText, upTo, uuid } from '../shared/index.ts';
import { LETTERHEAD_LOGO, mmToPt, unknownFields } from './terms.ts';

const colour = z.string().regex(/^#[0-9a-f]{6}$/);
const point = z.number();
const size = z.number().positive();

/** A height typed in whole millimetres passes at either end although its points are rounded. */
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
  /** Kept in place: the designer neither moves nor resizes it. */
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
    /** Height by width, kept when the picture is resized; 0 lets the two change apart. */
    ratio: z.number().min(0),
    opacity: z.number().min(0).max(1),
  }),
  z.strictObject({ kind: z.literal('box'), ...place, fill: colour, radius: z.number().min(0).max(40) }),
  z.strictObject({ kind: z.literal('line'), ...place, colour, thickness: z.number().min(0.25).max(12) }),
]);
export type LetterheadElement = z.infer<typeof letterheadElementSchema>;

export const letterheadBackgroundSchema = z.strictObject({
  /** "logo" is matched from the lab's logo, "custom" a person's own; the three colours are carried whatever the set. */
  colours: z.strictObject({
    set: z.enum(['teal', 'maroon', 'navy', 'green', 'charcoal', 'logo', 'custom']),
    strong: colour,
    soft: colour,
    paper: colour,
  }),
  page: z.enum(['none', 'tint', 'watermark']),
  watermarkPercent: z.number().min(0).max(30),
  /** Drawn along the top edge, in the tone's colour. */
  shape: z.enum(['none', 'band', 'wave', 'diagonal', 'double']),
  /** In millimetres, unlike every other measure of a design. */
  depth: z.number().min(0).max(60),
  tone: z.enum(['soft', 'strong']),
  pattern: z.enum(['none', 'dots', 'lines', 'hex']),
  repeatAtFooter: z.boolean(),
});
export type LetterheadBackground = z.infer<typeof letterheadBackgroundSchema>;

export const letterheadDesignSchema = z.strictObject({
  headerHeight: heightBetween(10, 120),
  footerHeight: heightBetween(0, 80),
  /** The paper already carries the letterhead: its space is kept and nothing of the design is printed. */
  preprinted: z.boolean(),
  background: letterheadBackgroundSchema,
  /** From back to front. */
  elements: z.array(letterheadElementSchema).max(100),
});
export type LetterheadDesign = z.infer<typeof letterheadDesignSchema>;

/** As a newer server may have extended it: the same limits, with keys that this version does not know dropped. */
export const looseLetterheadDesignSchema = loosen(letterheadDesignSchema);
