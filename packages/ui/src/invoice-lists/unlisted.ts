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

/** The row that Enter would open. `id` is the id of its invoice. */
export type ClosestMatch = { id: string; patient: PatientInList };

/**
 * Returns matches of a search that aren't in the list, although the user may mean them and not `closest`. Only invoices of the shown
 * day count. If the list contains none of this day's matches, the user probably means one of the others: after a year, many names also
 * match a report or sample that was forgotten months ago. Otherwise, they only count if the patient has the typed name or the name of
 * `closest`, or if `closest` is an older invoice of the same patient.
 */
export function findUnlisted({ typed, found, page, isListed }: Search, closest: ClosestMatch): WorkInvoiceLine[] {
  const ofDay = found.filter(({ placedAt }) => calendarDate(placedAt, page.timeZone) === page.labBusinessDay);
  const unlisted = ofDay.filter(line => !isListed(line));
  if (unlisted.length === ofDay.length) return unlisted;
  const isOfDay = ofDay.some(({ patientInvoiceId }) => patientInvoiceId === closest.id);
  return unlisted.filter(({ patient }) =>
    patient.id === closest.patient.id
      ? !isOfDay
      : isOneOfNames(typed, [patient.name]) || mayMeanNamesake(typed, closest.patient, [patient]),
  );
}
