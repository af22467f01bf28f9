import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate, isOneOfNames, mayMeanNamesake } from '@orvane/domain';
import type { PatientInList } from '../patients/namesakes.ts';

type Search = {
  typed: string;
  /** The invoices that match `typed`. */
  found: readonly WorkInvoiceLine[];
  page: WorkInvoicePage;
  isListed: (line: WorkInvoiceLine) => boolean;
};

/**
 * Returns matches of a search that aren't in the list, although the user may mean them and not `closest`, the patient whom Enter would
 * open. Only invoices of the shown day count. If the list contains none of this day's matches, the others are probably meant: after a
 * year, many names also match a report or sample that was forgotten months ago. Otherwise, only patients with the typed name or with
 * the name of `closest` may be meant.
 */
export function findUnlisted({ typed, found, page, isListed }: Search, closest: PatientInList): WorkInvoiceLine[] {
  const ofDay = found.filter(({ placedAt }) => calendarDate(placedAt, page.timeZone) === page.labBusinessDay);
  const unlisted = ofDay.filter(line => !isListed(line));
  if (unlisted.length === ofDay.length) return unlisted;
  return unlisted.filter(({ patient }) => isOneOfNames(typed, [patient.name]) || mayMeanNamesake(typed, closest, [patient]));
}
