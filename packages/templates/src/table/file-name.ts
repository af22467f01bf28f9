// Makes names for saved documents that are valid file names on every system.

const NAME_MAX = 120;
/**
 * The maximum length of a file name in bytes; a Malayalam letter takes three. File systems allow 255, but an extension and a
 * number must still fit.
 */
const NAME_MAX_BYTES = 240;

export interface FileNameRule {
  /** The characters that are allowed besides letters, digits and spaces. */
  allowedSigns: string;
  /** The maximum length of the file name in characters, without the extension. */
  max: number;
  /** The name that is used if no character of the original name is allowed. */
  fallback: string;
}

export function fileNameStem(name: string, { allowedSigns, max, fallback }: FileNameRule): string {
  const kept = Array.from(name).filter(character => /[\p{L}\p{M}\p{N} ]/u.test(character) || allowedSigns.includes(character));
  const spaced = kept.join('').replace(/ +/g, ' ').trim();
  const cut = Array.from(spaced).slice(0, max);
  while (new TextEncoder().encode(cut.join('')).length > NAME_MAX_BYTES) cut.pop();
  return cut.join('').trim() || fallback;
}

/** The first and last day that a report covers. Null if the report isn't limited to certain days. */
export type ReportPeriod = { from: string; to: string } | null;

export function exportFileName(title: string, period: ReportPeriod, extension: 'pdf' | 'xlsx'): string {
  const name = period ? `${title} ${period.from}–${period.to}` : title;
  return `${fileNameStem(name, { allowedSigns: '_-–', max: NAME_MAX, fallback: 'report' })}.${extension}`;
}
