// Fills in the fields of a letterhead text, such as `{lab.phone}`, and leaves out parts for which the lab has no details.
import type { LabDetails, LetterheadField } from '@orvane/contracts';

export interface LetterheadContext {
  lab: LabDetails | null;
  /** Whether the lab has a logo to show as the watermark. The default is true. */
  hasLogo?: boolean;
  /** The page number, starting from 1. */
  page: number;
  pages: number;
  /** The time of printing, as the document shows it. */
  printed: string;
  /** The document's own number, such as the invoice number. */
  number: string;
}

const FIELD = /\{([a-z.]+)\}/g;

/**
 * Separates the parts of a line in a letterhead: two or more spaces, or " · ". A part isn't printed if all its fields, such as
 * `{lab.phone}`, are empty.
 */
const SEPARATOR = / {2,}| · /g;

/**
 * Matches a line in which only spaces and separators are left because its fields, such as `{lab.phone}`, are empty. Such a line
 * isn't printed.
 */
const ONLY_MARKS = /^[\s·,\-–|:]*$/u;

const VALUES: Record<LetterheadField, (context: LetterheadContext) => string> = {
  'lab.name': ({ lab }) => lab?.labName ?? '',
  'lab.address': ({ lab }) => (lab?.addressLines ?? []).filter(line => line.trim() !== '').join('\n'),
  'lab.phone': ({ lab }) => lab?.phone ?? '',
  'lab.email': ({ lab }) => lab?.email ?? '',
  'lab.registration': ({ lab }) => lab?.registrationNumber ?? '',
  page: ({ page }) => String(page),
  pages: ({ pages }) => String(pages),
  printed: ({ printed }) => printed,
  number: ({ number }) => number,
};

const isField = (name: string): name is LetterheadField => Object.hasOwn(VALUES, name);

/**
 * Fills in the fields of a text, such as `{lab.phone}`. `SEPARATOR` divides each line into parts, and parts with only empty
 * fields are left out. So a lab without a phone prints no "Phone:".
 */
export function fillLetterheadFields(text: string, context: LetterheadContext): string {
  const valueIn = (name: string) => (isField(name) ? VALUES[name](context) : '');
  const saysSomething = (segment: string) => {
    const names = Array.from(segment.matchAll(FIELD), ([, name = '']) => name);
    return names.length === 0 || names.some(name => valueIn(name) !== '');
  };

  return text
    .split('\n')
    .flatMap(line => {
      if (!line.includes('{')) return [line];
      const kept = segmentsOf(line).filter(({ words }) => saysSomething(words));
      const joined = kept.map(({ separator, words }, place) => (place === 0 ? words : separator + words)).join('');
      // The replacement is a function, since a value may contain "$&", which has a special meaning in a replacement text.
      const filled = joined.replace(FIELD, (_, name: string) => valueIn(name)).trim();
      return ONLY_MARKS.test(filled) ? [] : [filled];
    })
    .join('\n');
}

function segmentsOf(line: string): { separator: string; words: string }[] {
  const separators = line.match(SEPARATOR) ?? [];
  return line.split(SEPARATOR).map((words, place) => ({ separator: separators[place - 1] ?? '', words }));
}
