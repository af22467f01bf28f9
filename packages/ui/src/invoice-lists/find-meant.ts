// Decides which invoices a text typed into the search of a list may mean. Enter opens one only if all of them belong to one patient.
import type { PatientInvoiceLine, WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import {
  calendarDate,
  formatDayNumber,
  isOneOfNames,
  mayMeanNamesake,
  mayMeanOtherWithDigits,
  type Names,
  sortExactNamesFirst,
  spellAsTyped,
} from '@orvane/domain';
import { listedPatientOf, type PatientInList } from '../patients/namesakes.ts';
import { UNHELD_PATIENT } from '../patients/patient-text.ts';
import { comparePlaced } from './board-status.ts';
import { findByDayNumber, isDayNumber, isRecent } from './typed-day-number.ts';

/** An invoice that matches the typed text. The list may not show it. */
export type FoundInvoice = Pick<WorkInvoiceLine, 'patientInvoiceId' | 'dayNumber' | 'placedAt'> & {
  patient: Pick<PatientInList, 'id' | 'name' | 'phone'>;
  /** Whether the list can show the invoice. A filter may hide it now. */
  canShow: boolean;
  /** Whether something is still to be done for the invoice on this screen. */
  isUnfinished: boolean;
};

export type SearchedDays = Pick<WorkInvoicePage, 'labBusinessDay' | 'today' | 'timeZone'> & {
  /** Users may mean unfinished work by its short number if it is at most this many days old. By default, this is a week. */
  maxDays?: number | undefined;
};

/** Converts an invoice from a list about payments. */
export function toFoundInvoice(line: PatientInvoiceLine): FoundInvoice {
  const { id, number, placedAt, patientId } = line.patientInvoice;
  return {
    patientInvoiceId: id,
    dayNumber: formatDayNumber(number),
    placedAt,
    patient: listedPatientOf(line) ?? { id: patientId, name: UNHELD_PATIENT, phone: null },
    canShow: true,
    isUnfinished: line.state.balanceDuePaise > 0,
  };
}

/**
 * Returns the invoices that the typed text may mean, the likeliest first. `listed` contains the ids of the invoices in the list. If no
 * invoice of the day shown has a typed short number, only patients with exactly this phone number are found.
 */
export function findMeant(
  typed: string,
  found: readonly FoundInvoice[],
  listed: ReadonlySet<string>,
  days: SearchedDays,
): FoundInvoice[] {
  if (!isDayNumber(typed)) return findMeantByName(typed, found, listed, days);
  const numbered = findMeantByNumber(typed, found, days);
  if (numbered.length > 0) return numbered;
  // A text such as "98-470" looks like a short number, but may be a whole phone number.
  const named = found.filter(({ patient }) => isOneOfNames(typed, [patient.name, patient.phone]));
  return findMeantByName(typed, named, listed, days);
}

/**
 * Returns the invoices of the day shown that have the typed number. Numbers start again each day, so today's number may also mean an
 * unfinished invoice of the last week.
 */
function findMeantByNumber(typed: string, found: readonly FoundInvoice[], days: SearchedDays): FoundInvoice[] {
  const { labBusinessDay, today, timeZone, maxDays } = days;
  const dayOf = ({ placedAt }: FoundInvoice) => calendarDate(placedAt, timeZone);
  const numbered = findByDayNumber(typed, found);
  const ofDay = numbered.filter(invoice => dayOf(invoice) === labBusinessDay);
  if (ofDay.length === 0 || labBusinessDay !== today) return ofDay;
  return [...ofDay, ...numbered.filter(invoice => invoice.isUnfinished && isRecent(dayOf(invoice), today, maxDays))];
}

/**
 * Returns the best match, and the invoices of all patients with the same name or with the typed digits in their phone number. If the
 * list doesn't show the best match, a part of a name means every match, because the user hasn't seen which one comes first.
 */
function findMeantByName(
  typed: string,
  found: readonly FoundInvoice[],
  listed: ReadonlySet<string>,
  days: SearchedDays,
): FoundInvoice[] {
  const candidates = sortByLikelihood(found, listed, days);
  const spell = spellAsTyped(typed);
  const namesOf = ({ patient }: FoundInvoice): Names => [spell(patient.name), patient.phone];
  const sorted = sortExactNamesFirst(candidates, typed, namesOf);
  const isListed = ({ patientInvoiceId }: FoundInvoice) => listed.has(patientInvoiceId);
  if (sorted[0] && !isListed(sorted[0]) && !isOneOfNames(typed, namesOf(sorted[0]))) return candidates;
  // If the best match isn't listed, the user may also mean the best one in the list.
  const best = [sorted[0], sorted.find(isListed)];
  const patients = best.flatMap(invoice => invoice?.patient ?? []);
  return candidates.filter(({ patient }) =>
    patients.some(
      one => one.id === patient.id || mayMeanNamesake(typed, one, [patient]) || mayMeanOtherWithDigits(typed, one, [patient]),
    ),
  );
}

const LIKELIHOODS = ['listed today', 'unlisted today', 'listed', 'unlisted'] as const;

/** Sorts the likeliest first. Leaves out old finished invoices that aren't listed, because after a year, many names match one. */
function sortByLikelihood(found: readonly FoundInvoice[], listed: ReadonlySet<string>, { today, timeZone }: SearchedDays) {
  const newestFirst = found.toSorted((a, b) => comparePlaced(b, a));
  const groups = Map.groupBy(newestFirst, ({ patientInvoiceId, placedAt, isUnfinished }) => {
    const day = calendarDate(placedAt, timeZone);
    if (listed.has(patientInvoiceId)) return day === today ? 'listed today' : 'listed';
    // The user may not know that today's invoice isn't listed. Enter must not open an older one in its place.
    if (day === today) return 'unlisted today';
    return isRecent(day, today) || isUnfinished ? 'unlisted' : 'old';
  });
  return LIKELIHOODS.flatMap(likelihood => groups.get(likelihood) ?? []);
}
