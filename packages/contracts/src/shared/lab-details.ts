// The lab's name and contact details, and the plain letterhead for labs that haven't designed their own.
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

/** Which of the lab's details the plain letterhead shows. The lab's name is always printed. */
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

/**
 * The texts on the plain letterhead, which is for labs that haven't designed one. A detail that the lab hides is an empty text.
 */
export const letterheadSchema = labDetailsSchema.extend({ footerText });
export type Letterhead = z.infer<typeof letterheadSchema>;

/** Saves the lab's logo. Null removes it. */
export const labLogoRequestSchema = z.strictObject({ image: imageSchema.nullable() });
