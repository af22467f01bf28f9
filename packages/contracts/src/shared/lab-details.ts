// The lab's own details and the plain letterhead that prints them.
import { z } from 'zod';
import { imageSchema } from './pictures.ts';
import { isNotBlank, letterText } from './text.ts';

export const labDetailsSchema = z.strictObject({
  labName: letterText(200).refine(isNotBlank),
  addressLines: z.array(letterText(200)).max(6),
  phone: letterText(50),
  email: letterText(200),
  registrationNumber: letterText(100),
});
export type LabDetails = z.infer<typeof labDetailsSchema>;

const footerText = letterText(1000, true);

/** What the plain letterhead shows of the lab's details; the lab's name always prints. */
export const letterheadOptionsSchema = z.strictObject({
  show: z.strictObject({
    address: z.boolean(),
    phone: z.boolean(),
    email: z.boolean(),
    registrationNumber: z.boolean(),
  }),
  footerText,
});
export type LetterheadOptions = z.infer<typeof letterheadOptionsSchema>;

/** What the plain letterhead prints; a detail that the lab's options hide is the empty text. */
export const letterheadSchema = labDetailsSchema.extend({ footerText });
export type Letterhead = z.infer<typeof letterheadSchema>;

/** A null image removes the logo. */
export const labLogoRequestSchema = z.strictObject({ image: imageSchema.nullable() });
