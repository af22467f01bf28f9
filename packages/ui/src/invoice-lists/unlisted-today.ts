import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate } from '@orvane/domain';

/**
 * Returns today's invoices that match a search, if the list contains none of them. The user probably means one of them, and not an
 * older invoice in the list. After a year, many names also match a report or sample that was forgotten months ago.
 */
export function findUnlistedToday(
  found: readonly WorkInvoiceLine[],
  { today, timeZone }: WorkInvoicePage,
  isListed: (line: WorkInvoiceLine) => boolean,
): WorkInvoiceLine[] {
  const ofToday = found.filter(({ placedAt }) => calendarDate(placedAt, timeZone) === today);
  return ofToday.some(isListed) ? [] : ofToday;
}
