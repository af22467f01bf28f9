// The text rules that the records share: names, letter text, user names. Lengths count UTF-16 code units.
import { z } from 'zod';

const CONTROL = /\p{Cc}/u;
const CONTROL_BUT_LINE_FEED_AND_TAB = /[^\P{Cc}\n\t]/u;
const ZERO_WIDTH = /\u200B|\u200C|\u200D|\u2060|\uFEFF/g;

export const hasNoNul = (text: string): boolean => !text.includes('\0');

/** Whether the text holds no unpaired surrogate; such a text cannot be written as UTF-8. */
export const isWellFormed = (text: string): boolean => text.isWellFormed();

/** For every longest length: zod's own `max` counts code points, and the lab's server UTF-16 code units. */
export const upTo =
  (max: number) =>
  (text: string): boolean =>
    text.length <= max;

export const isNotBlank = (text: string): boolean => text.trim() !== '';

/** A name of a person, role, computer, lab or catalog, invoicing or finance row. It keeps its zero-width characters. */
export const displayNameSchema = z
  .string()
  .trim()
  .min(1)
  .refine(upTo(100))
  .refine(isWellFormed)
  .refine(name => !CONTROL.test(name))
  .refine(name => isNotBlank(name.replace(ZERO_WIDTH, '')));

/** Text that prints on letters and reports, never trimmed; only its multi-line form takes line feeds and tabs. */
export function letterText(max: number, multiline = false) {
  const refused = multiline ? CONTROL_BUT_LINE_FEED_AND_TAB : CONTROL;
  return z
    .string()
    .refine(upTo(max))
    .refine(isWellFormed)
    .refine(text => !refused.test(text));
}

/** A text that must say something, such as a reason: trimmed before its length counts. */
export const requiredText = (max: number) => z.string().trim().min(1).pipe(letterText(max));

export const usernameSchema = z
  .string()
  .refine(upTo(254))
  .toLowerCase()
  .regex(/^[a-z0-9][a-z0-9._@+-]*$/);
