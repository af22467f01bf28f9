// Units, colour sets and text fields for letterhead designs.

/** The number of points in a millimetre. */
export const MM = 72 / 25.4;

export const mmToPt = (mm: number): number => mm * MM;

/** The `assetId` of the lab's logo. The logo is stored in the lab's settings, not among the letterhead pictures. */
export const LETTERHEAD_LOGO = 'letterhead-logo';

export const LETTERHEAD_COLOUR_SETS = {
  teal: { label: 'Teal', strong: '#0b6b6b', soft: '#e3f1f0', paper: '#f6fbfa' },
  maroon: { label: 'Maroon', strong: '#7a1f2b', soft: '#f6e6e8', paper: '#fdf8f8' },
  navy: { label: 'Navy', strong: '#1f3a68', soft: '#e5ebf5', paper: '#f7f9fd' },
  green: { label: 'Leaf green', strong: '#2f6b2a', soft: '#e6f1e3', paper: '#f8fbf7' },
  charcoal: { label: 'Charcoal', strong: '#33393c', soft: '#eceeed', paper: '#f8f9f8' },
} as const;

/** The fields that a text may contain in braces, such as `{lab.name}`. They are replaced when the page is printed. */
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

/** The names in braces that aren't fields of a letterhead, in the order of the text. */
export function unknownFields(text: string): string[] {
  return Array.from(text.matchAll(/\{([^{}]*)\}/g), ([, name = '']) => name).filter(name => !known.has(name));
}
