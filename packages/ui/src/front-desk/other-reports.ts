// Says which matches of a search the Reports screen doesn't list. Otherwise, the user could send the patient away, or open the
// report of somebody with a similar name.
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate, haveSameName, isOneOfNames, isWholePhone } from '@orvane/domain';
import { isFinished, isInvoiceCancelled } from '../invoice-lists/board-status.ts';
import { findByDayNumber, isRecent } from '../invoice-lists/typed-day-number.ts';
import { isNewSampleNeeded } from '../laboratory/work-item/item-progress.ts';
import { count } from '../words/count.ts';
import { dayUnlessToday } from '../words/time-text.ts';
import { findReportView, type HandoverView, inView, VIEW_LABELS, VIEWS } from './handover-views.ts';

/**
 * Says which search finds all reports. Ctrl+K finds invoices only for some users, but everyone who may open Reports may also open
 * Invoices.
 */
export const describeWiderSearch = (isAtTop: boolean): string =>
  `${isAtTop ? 'Ctrl+K' : 'The search in Invoices'} also finds reports that aren’t ready, or were handed over on earlier days.`;

/** If more reports aren't ready, the text only says how many, and names no patients. */
const MAX_NAMED = 3;

type Days = Pick<WorkInvoicePage, 'today' | 'timeZone'>;

/** Whether the report isn't ready yet, not even in part. */
export const isAwaited = (line: WorkInvoiceLine): boolean =>
  !findReportView(line) && !isInvoiceCancelled(line) && line.tests.some(({ stage }) => !isFinished(stage));

/**
 * Whether the patient probably asks for this report: it is of today or of the last week, and it is ready or still awaited. After
 * some years, many names match an older report that was never collected, or a sample that was never taken.
 */
export function isCurrentReport(line: WorkInvoiceLine, { today, timeZone }: Days): boolean {
  const day = calendarDate(line.placedAt, timeZone);
  return (day === today || isRecent(day, today)) && (isAwaited(line) || findReportView(line) !== undefined);
}

/** Whether the typed text is the patient's whole name or phone number, or the invoice's number. */
export const isWholeMatch = (typed: string, line: WorkInvoiceLine): boolean =>
  isWholePhone(typed, line.patient.phone) ||
  isOneOfNames(typed, [line.number]) ||
  haveSameName(typed, line.patient.name) ||
  findByDayNumber(typed, [line]).length > 0;

/**
 * Says how many of the invoices are in other views than the chosen one, and whose reports aren't ready, such as "1 match under
 * “Handed over”. Not ready: R1-006 Devi." Empty if the chosen view lists them all.
 */
export function describeOtherReports(lines: readonly WorkInvoiceLine[], view: HandoverView, page: Days): string {
  const others = lines.filter(line => !inView(line, view));
  const inOtherViews = VIEWS.flatMap(other => {
    const { length } = others.filter(line => findReportView(line) === other);
    return length > 0 ? `${count(length, 'match', 'matches')} under “${VIEW_LABELS[other]}”.` : [];
  });
  return [...inOtherViews, notReadyText(others, page)].join(' ').trim();
}

function notReadyText(lines: readonly WorkInvoiceLine[], page: Days): string {
  const awaited = lines.filter(line => isAwaited(line) && isCurrentReport(line, page));
  if (awaited.length === 0) return '';
  if (awaited.length > MAX_NAMED) return `${awaited.length} matches aren’t ready.`;
  const names = awaited.map(({ dayNumber, patient, placedAt, tests }) => {
    const day = dayUnlessToday(calendarDate(placedAt, page.timeZone), page.today);
    const notes = [day, isNewSampleNeeded(tests) && 'new sample needed'].filter(Boolean).join(', ');
    return `${dayNumber} ${patient.name}${notes && ` (${notes})`}`;
  });
  return `Not ready: ${names.join(', ')}.`;
}
