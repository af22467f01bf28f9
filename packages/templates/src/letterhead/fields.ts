// Fills the fields that a letterhead text names in braces, and leaves out what a lab has no words for.
import type { LabDetails, LetterheadField } from '@orvane/contracts';

export interface LetterheadContext {
  /** Null when this computer holds none. */
  lab: LabDetails | null;
  /** Whether there is a logo to show as the watermark; true when left out. */
  hasLogo?: boolean;
  /** From 1. */
  page: number;
  pages: number;
  /** The moment of printing, as the document words it. */
  printed: string;
  /** The document's own number. */
  number: string;
}

const FIELD = /\{([a-z.]+)\}/g;

/** Stands between the pieces of a line that can be left out on their own. */
const SEPARATOR = / {2,}| · /g;

/** A line that holds nothing but these says nothing. */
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
 * A piece of a line goes, with the separator before it, when it names fields and all of them are empty: a lab without a
 * phone prints no "Phone:".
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
      // A function, since a value may hold "$&" or a brace of its own.
      const filled = joined.replace(FIELD, (_, name: string) => valueIn(name)).trim();
      return ONLY_MARKS.test(filled) ? [] : [filled];
    })
    .join('\n');
}

function segmentsOf(line: string): { separator: string; words: string }[] {
  const separators = line.match(SEPARATOR) ?? [];
  return line.split(SEPARATOR).map((words, place) => ({ separator: separators[place - 1] ?? '', words }));
}
