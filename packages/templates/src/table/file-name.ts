// The names that saved documents are offered under, safe as file names on every system.

const NAME_MAX = 120;
/** Systems take 255, of which a Malayalam letter needs three; an ending and a number must still fit. */
const NAME_MAX_BYTES = 240;

export interface FileNameRule {
  /** Signs that stay besides letters with their marks, digits and spaces. */
  signs: string;
  /** In characters, without the extension. */
  max: number;
  /** The name of a document whose own name leaves nothing. */
  fallback: string;
}

export function fileNameStem(name: string, { signs, max, fallback }: FileNameRule): string {
  const kept = Array.from(name).filter(character => /[\p{L}\p{M}\p{N} ]/u.test(character) || signs.includes(character));
  const spaced = kept.join('').replace(/ +/g, ' ').trim();
  const cut = Array.from(spaced).slice(0, max);
  while (new TextEncoder().encode(cut.join('')).length > NAME_MAX_BYTES) cut.pop();
  return cut.join('').trim() || fallback;
}

/** The days a report covers; null for one that covers none. */
export type ReportPeriod = { from: string; to: string } | null;

export function exportFileName(title: string, period: ReportPeriod, extension: 'pdf' | 'xlsx'): string {
  const name = period ? `${title} ${period.from}–${period.to}` : title;
  return `${fileNameStem(name, { signs: '_-–', max: NAME_MAX, fallback: 'report' })}.${extension}`;
}
