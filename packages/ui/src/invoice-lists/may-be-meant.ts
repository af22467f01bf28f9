import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate } from '@orvane/domain';

/**
 * Returns the found invoices that a typed name or phone number may mean on a screen. These are the ones with something still to be
 * done there. If none of them is of today, today's other invoices count too: after a year, the forgotten work of earlier days
 * matches many names, although the user means a patient of today.
 */
export function findMeantInvoices(
  found: readonly WorkInvoiceLine[],
  { today, timeZone }: WorkInvoicePage,
  isWaiting: (line: WorkInvoiceLine) => boolean,
): WorkInvoiceLine[] {
  const isOfToday = ({ placedAt }: WorkInvoiceLine) => calendarDate(placedAt, timeZone) === today;
  const waiting = found.filter(isWaiting);
  return waiting.some(isOfToday) ? waiting : found.filter(line => isWaiting(line) || isOfToday(line));
}
