import { shortDay } from '@orvane/templates/table';
import { monthOf } from '../report-days.ts';
import { monthName } from './months.ts';

const WHAT = { entry: 'This entry', change: 'This change' };

type ClosedMonthWarningProps = {
  /** The date for which the money is recorded, in the lab's time zone. Empty while no date is entered. */
  day: string;
  /** The latest closed month, `YYYY-MM`, or null if none is known. */
  closedThrough: string | null;
  what?: keyof typeof WHAT;
};

/** Warns if a payment or another money entry is for a day in a closed month. */
export function ClosedMonthWarning({ day, closedThrough, what = 'entry' }: ClosedMonthWarningProps) {
  if (closedThrough === null || day === '' || monthOf(day) > closedThrough) return null;
  const month = monthName(monthOf(day));
  return (
    <p role="status" className="text-small font-semibold text-warn">
      {month} is closed. {WHAT[what]} will be counted today, marked late for {shortDay(day)}. {month}’s closed figures stay as
      they are.
    </p>
  );
}
