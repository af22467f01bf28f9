// Decides which invoice Enter opens for a text typed into the search of a list.
import type { PatientInvoiceLine, WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import {
  calendarDate,
  formatDayNumber,
  isOneOfNames,
  mayMeanNamesake,
  mayMeanOtherWithDigits,
  sortExactNamesFirst,
  spellAsTyped,
} from '@orvane/domain';
import { listedPatientOf, type PatientInList } from '../patients/namesakes.ts';
import { UNHELD_PATIENT } from '../patients/patient-text.ts';
import { comparePlaced } from './board-status.ts';
import { findByDayNumber, isDayNumber, isRecent } from './typed-day-number.ts';

/** An invoice that matches the typed text. A filter may hide it from the list. */
export type FoundInvoice = Pick<WorkInvoiceLine, 'patientInvoiceId' | 'number' | 'dayNumber' | 'placedAt'> & {
  patient: Pick<PatientInList, 'id' | 'name' | 'phone'>;
  /** Whether Enter may open the invoice. False if no filter of the screen shows it, for example because its report isn't ready. */
  canOpen: boolean;
  /** Whether something is still to be done for the invoice on this screen. */
  isUnfinished: boolean;
  /**
   * Whether something must be done elsewhere first, such as collecting a sample. Users may not know this, and search for the
   * name.
   */
  isAwaited?: boolean;
  /**
   * Whether users who type a part of a name hardly mean this invoice, for example because it was cancelled. Enter may then open a
   * listed invoice, even if this one is hidden.
   */
  isUnlikely: boolean;
};

export type SearchedDays = Pick<WorkInvoicePage, 'labBusinessDay' | 'today' | 'timeZone'> & {
  /** Users may mean unfinished work of earlier days if it is at most this many days old. By default, this is a week. */
  maxDays?: number | undefined;
};

/** Converts an invoice from a list about payments. */
export function toFoundInvoice(line: PatientInvoiceLine): FoundInvoice {
  const { id, number, placedAt, patientId } = line.patientInvoice;
  return {
    patientInvoiceId: id,
    number,
    dayNumber: formatDayNumber(number),
    placedAt,
    patient: listedPatientOf(line) ?? { id: patientId, name: UNHELD_PATIENT, phone: null },
    canOpen: true,
    isUnfinished: line.state.balanceDuePaise > 0,
    isUnlikely: line.state.cancelled,
  };
}

const idOf = ({ patientInvoiceId }: FoundInvoice): string => patientInvoiceId;
const dayOf = ({ placedAt }: FoundInvoice, { timeZone }: SearchedDays): string => calendarDate(placedAt, timeZone);

type Search = {
  typed: string;
  found: readonly FoundInvoice[];
  /** The ids of the invoices in the list, in its order. */
  listed: ReadonlySet<string>;
  /** Whether Enter has already listed all matches, so that the user chooses one. */
  hasListedAll: boolean;
  days: SearchedDays;
};

type Meant = {
  /** The id of the invoice that Enter opens. Null if the user must choose one. */
  opened: string | null;
  /** The ids of the invoices that the list must show, even if a filter hides them. Null if the list stays as it is. */
  shown: readonly string[] | null;
};

/**
 * A number opens its invoice even if a filter hides it. A name or phone number only opens a listed invoice, and only if the list
 * hides no other match that the user may mean. Otherwise, the list must show all matches. Returns null if nothing matches.
 */
export function findMeant(search: Search): Meant | null {
  const { typed, found, listed, days } = search;
  const numbered = findByNumber(typed, found, days);
  const [first] = numbered;
  if (first) {
    const isSure = first.canOpen && numbered.every(({ patient }) => patient.id === first.patient.id);
    const ids = numbered.map(idOf);
    return {
      opened: isSure ? idOf(first) : null,
      shown: isSure && listed.has(idOf(first)) ? null : [...[...listed].filter(id => ids.includes(id)), ...ids],
    };
  }
  // A text such as "0484-222222" looks like a short number, but may be a whole phone number.
  const matches = isDayNumber(typed) ? found.filter(({ patient }) => isOneOfNames(typed, [patient.phone])) : found;
  return matches.length > 0 ? findMeantByName({ ...search, found: matches }) : null;
}

function findMeantByName({ typed, found, listed, hasListedAll, days }: Search): Meant {
  const newestFirst = found.toSorted((a, b) => comparePlaced(b, a));
  const hidden = newestFirst.filter(invoice => !listed.has(idOf(invoice)));
  const recent = hidden.filter(invoice => isOfLastDays(invoice, days));
  const meant = [...newestFirst.filter(invoice => listed.has(idOf(invoice))), ...recent];
  const patients = meant.map(({ patient }) => patient);
  const spell = spellAsTyped(typed);
  const [best] = sortExactNamesFirst(meant, typed, ({ patient }) => [spell(patient.name), patient.phone]);
  const mustChoose =
    !best ||
    !listed.has(idOf(best)) ||
    hasListedAll ||
    recent.some(invoice => mayMeanByPart(invoice, days)) ||
    mayMeanNamesake(typed, best.patient, patients) ||
    mayMeanOtherWithDigits(typed, best.patient, patients);
  if (!mustChoose) return { opened: idOf(best), shown: null };
  return { opened: null, shown: hidden.length > 0 ? [...listed, ...hidden.map(idOf)] : null };
}

/** Whether the invoice is of the last week, or still unfinished. After a year, many names also match older ones. */
function isOfLastDays(invoice: FoundInvoice, days: SearchedDays): boolean {
  const day = dayOf(invoice, days);
  return day === days.today || isRecent(day, days.today, invoice.isUnfinished ? days.maxDays : undefined);
}

/**
 * Whether a part of a name may mean the invoice. Users hardly mean finished invoices of earlier days. If this computer's clock is
 * slow, today's invoices may have a later day than `today`.
 */
const mayMeanByPart = (invoice: FoundInvoice, days: SearchedDays): boolean =>
  !invoice.isUnlikely && (invoice.isUnfinished || invoice.isAwaited || dayOf(invoice, days) >= days.today);

/**
 * Returns the invoice with the typed whole number, or those of the day shown with the typed short number. Short numbers start
 * again each day, so today's number may also mean an unfinished invoice of the last week.
 */
function findByNumber(typed: string, found: readonly FoundInvoice[], days: SearchedDays): FoundInvoice[] {
  // Names and phone numbers aren't short numbers. Four digits alone may already be a part of a phone number.
  if (!isDayNumber(typed)) return found.filter(({ number }) => number === typed.toUpperCase());
  const { labBusinessDay, today, maxDays } = days;
  const numbered = findByDayNumber(typed, found);
  const ofDay = numbered.filter(invoice => dayOf(invoice, days) === labBusinessDay);
  if (ofDay.length === 0 || labBusinessDay !== today) return ofDay;
  return [...ofDay, ...numbered.filter(invoice => invoice.isUnfinished && isRecent(dayOf(invoice, days), today, maxDays))];
}
