// Schemas for common texts, such as names, notes and user names. Lengths are counted in UTF-16 units.
import { z } from 'zod';

const CONTROL = /\p{Cc}/u;
const CONTROL_BUT_LINE_FEED_AND_TAB = /[^\P{Cc}\n\t]/u;
const ZERO_WIDTH = /\u200B|\u200C|\u200D|\u2060|\uFEFF/g;

export const hasNoNul = (text: string): boolean => !text.includes('\0');

/** Returns false if the text has an unpaired surrogate, which can't be converted to UTF-8. */
export const isWellFormed = (text: string): boolean => text.isWellFormed();

/** Checks the maximum length in UTF-16 units, as the server does. Don't use `max` of zod: it counts code points. */
export const upTo =
  (max: number) =>
  (text: string): boolean =>
    text.length <= max;

export const isNotBlank = (text: string): boolean => text.trim() !== '';

/** A name of a person, role, computer, lab, test or setting. Zero-width characters are kept, since some languages need them. */
export const displayNameSchema = z
  .string()
  .trim()
  .min(1)
  .refine(upTo(100))
  .refine(isWellFormed)
  .refine(name => !CONTROL.test(name))
  .refine(name => isNotBlank(name.replace(ZERO_WIDTH, '')));

/**
 * A text without control characters, so that it can be printed. It isn't trimmed. Line feeds and tabs are accepted only if
 * `multiline` is true.
 */
export function letterText(max: number, multiline = false) {
  const refused = multiline ? CONTROL_BUT_LINE_FEED_AND_TAB : CONTROL;
  return z
    .string()
    .refine(upTo(max))
    .refine(isWellFormed)
    .refine(text => !refused.test(text));
}

/** A text that must not be empty, such as a reason. It is trimmed before its length is checked. */
export const requiredText = (max: number) => z.string().trim().min(1).pipe(letterText(max));

export const usernameSchema = z
  .string()
  .refine(upTo(254))
  .toLowerCase()
  .regex(/^[a-z0-9][a-z0-9._@+-]*$/);
