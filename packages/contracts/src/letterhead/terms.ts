// What a letterhead design is written in: points, named colour sets and the fields that its texts may hold.

/** Points in a millimetre. */
export const MM = 72 / 25.4;

export const mmToPt = (mm: number): number => mm * MM;

/** Stands for the lab's logo, which is a setting of its own and none of the stored letterhead pictures. */
export const LETTERHEAD_LOGO = 'letterhead-logo';

export const LETTERHEAD_COLOUR_SETS = {
  teal: { label: 'Teal', strong: '#0b6b6b', soft: '#e3f1f0', paper: '#f6fbfa' },
  maroon: { label: 'Maroon', strong: '#7a1f2b', soft: '#f6e6e8', paper: '#fdf8f8' },
  navy: { label: 'Navy', strong: '#1f3a68', soft: '#e5ebf5', paper: '#f7f9fd' },
  green: { label: 'Leaf green', strong: '#2f6b2a', soft: '#e6f1e3', paper: '#f8fbf7' },
  charcoal: { label: 'Charcoal', strong: '#33393c', soft: '#eceeed', paper: '#f8f9f8' },
} as const;

/** The names that a text may hold in braces; the layout fills them in. */
export const LETTERHEAD_FIELDS = [
  'lab.name',
  'lab.address',
  'lab.phone',
  'lab.email',
  'lab.registration',
  'page',
  'pages',
  'printed',
  'number',
] as const;
export type LetterheadField = (typeof LETTERHEAD_FIELDS)[number];

const known: ReadonlySet<string> = new Set(LETTERHEAD_FIELDS);

/** The names in braces that no document can fill, in the order they stand. */
export function unknownFields(text: string): string[] {
  return Array.from(text.matchAll(/\{([^{}]*)\}/g), ([, name = '']) => name).filter(name => !known.has(name));
}
