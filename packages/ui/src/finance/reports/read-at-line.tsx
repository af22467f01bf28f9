import { formatWhen } from '../../words/time-text.ts';
import type { DayRange } from '../report-days.ts';
import { readAtText } from '../table-meta.ts';

type ReadAtLineProps = {
  /** The days that the report covers, or null if it doesn't depend on days. */
  range: DayRange | null;
  timeZone: string;
  readAt: string | null;
};

/** Says when the report's figures were loaded, as its printed copy does. Without a date picker, this includes the day. */
export function ReadAtLine({ range, timeZone, readAt }: ReadAtLineProps) {
  const text = range ? readAtText(range, timeZone, readAt) : readAt && `as of ${formatWhen(readAt, timeZone)}`;
  return text && <p className="text-small text-muted first-letter:uppercase">{text}</p>;
}
