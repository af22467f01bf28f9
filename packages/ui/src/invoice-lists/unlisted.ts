import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate, isOneOfNames, mayMeanNamesake } from '@orvane/domain';

/**
 * Returns the invoices of the shown day that match a search, aren't in the list, and are probably meant. This is so if the list
 * contains no match of this day: after a year, many names also match a report or sample that was forgotten months ago. It is also
 * so if the patient's whole name was typed, or if a listed patient has the same name.
 */
export function findUnlisted(
  typed: string,
  found: readonly WorkInvoiceLine[],
  { labBusinessDay, timeZone }: WorkInvoicePage,
  isListed: (line: WorkInvoiceLine) => boolean,
): WorkInvoiceLine[] {
  const ofDay = found.filter(({ placedAt }) => calendarDate(placedAt, timeZone) === labBusinessDay);
  const unlisted = ofDay.filter(line => !isListed(line));
  if (unlisted.length === ofDay.length) return unlisted;
  const listed = ofDay.filter(isListed).map(({ patient }) => patient);
  return unlisted.filter(({ patient }) => isOneOfNames(typed, [patient.name]) || mayMeanNamesake(typed, patient, listed));
}
