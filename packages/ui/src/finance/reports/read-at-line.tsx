import type { DayRange } from '../report-days.ts';
import { readAtText } from '../table-meta.ts';

type ReadAtLineProps = { range: DayRange; timeZone: string; readAt: string | null };

/** Says when the report's figures were loaded, as its printed copy does. */
export function ReadAtLine({ range, timeZone, readAt }: ReadAtLineProps) {
  const text = readAtText(range, timeZone, readAt);
  return text && <p className="text-small text-muted first-letter:uppercase">{text}</p>;
}
