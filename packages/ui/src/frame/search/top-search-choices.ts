// Builds the results of the search box at the top of the window.
import type { ListedPatient, PatientInvoiceLine } from '@orvane/application';
import { formatDayNumber, isPartOfName, type Names, phoneSearchDigits, sortExactNamesFirst, spellAsTyped } from '@orvane/domain';
import { completeFromText } from '../../invoice-lists/complete-from.tsx';
import { findByDayNumber, isDayNumber, isRecent } from '../../invoice-lists/typed-day-number.ts';
import { entryMatches, entryNames, matchedTab } from '../../menu/entry-search.ts';
import type { MenuGroup } from '../../menu/menu.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import {
  type Difference,
  explainSeveralPatients,
  findDifferences,
  listedPatientOf,
  type PatientInList,
  severalPatientsText,
} from '../../patients/namesakes.ts';
import { UNHELD_PATIENT } from '../../patients/patient-text.ts';
import { paymentStatus } from '../../words/money-text.ts';
import { notAllInvoicesText, notAllPatientsText } from '../../words/more-matches.ts';
import { formatWhen } from '../../words/time-text.ts';
import { whoText } from './top-search-words.ts';
import type { Found } from './use-patient-and-invoice-search.ts';

export type Choice = {
  key: string;
  /** The texts shown for this search result: its name, then details that distinguish it from others with the same name. */
  parts: readonly string[];
  /** The names of this search result. If one of them equals the typed text, the search result counts as an exact match. */
  names: Names;
  /** The patient whom this search result is about. Null for a screen, or if the patient isn't on this computer. */
  patient: PatientInList | null;
  open: () => void;
};

/** Why Enter opens no invoice, although exactly one of today has the typed number. */
const EARLIER_DAY_TOO = 'An earlier day has an invoice with this number too. Press ↑ or ↓ to choose one.';

type Opens = Pick<ShellLink, 'openTarget' | 'openEntry'>;

type ChoiceSection = { title: 'Patients' | 'Invoices' | 'Screens'; choices: readonly Choice[] };

export function choiceSections(query: string, found: Found | null, groups: readonly MenuGroup[], shell: Opens): ChoiceSection[] {
  const differences = findDifferences(found?.invoices.map(listedPatientOf) ?? []);
  const spell = spellAsTyped(query);
  const screens = groups.flatMap(group => screenChoices(group, query, shell));
  const sections: ChoiceSection[] = [
    { title: 'Patients', choices: found?.patients.map(patient => patientChoice(patient, spell, shell)) ?? [] },
    {
      title: 'Invoices',
      choices:
        found?.invoices.map(line => invoiceChoice(line, differences.get(line.patientInvoice.patientId), found.timeZone, shell)) ??
        [],
    },
    { title: 'Screens', choices: sortExactNamesFirst(screens, query, ({ names }) => names) },
  ];
  return sections.filter(({ choices }) => choices.length > 0);
}

/**
 * Returns why Enter doesn't open `highlighted`, or null if no reason applies. Several patients may have the same name, or the typed
 * digits in their phone numbers. If no patient was found, invoices of several days may have the typed number.
 */
export function explainSeveralMatches(query: string, found: Found, highlighted: Choice): string | null {
  const { patients, invoices } = found;
  if (patients.length === 0 && isDayNumber(query)) {
    const [newest, ...others] = findInvoicesByDayNumber(query, invoices);
    if (newest && others.some(({ day, isDue }) => isDue && isRecent(day, newest.day))) return EARLIER_DAY_TOO;
    // Enter opens the first invoice found. The typed digits may only be a part of its date or of the patient's phone number.
    const isFirst = newest?.id === invoices[0]?.patientInvoice.id;
    if (isFirst && others.every(({ day }) => day !== newest?.day)) return null;
  }
  const people = patients.length > 0 ? patients : invoices.flatMap(line => listedPatientOf(line) ?? []);
  if (phoneSearchDigits(query) === null) return explainSharedName(query, highlighted, people, found.otherPatients);
  const [first] = sortExactNamesFirst(people, query, ({ phone }) => [phone]);
  return first ? severalPatientsText(query, first, people) : null;
}

/** Like `explainSeveralMatches`, but only for a name. `others` are patients whom the results leave out. */
function explainSharedName(
  query: string,
  { patient }: Choice,
  listed: readonly PatientInList[],
  others: readonly PatientInList[],
): string | null {
  if (!patient || !isPartOfName(query, [spellAsTyped(query)(patient.name)])) return null;
  const several = explainSeveralPatients(query, patient, [...listed, ...others]);
  return (
    severalPatientsText(query, patient, listed) ??
    (several && `${several}, and not all are in this list. Type more, or press ↑ or ↓ to choose one.`)
  );
}

/** A patient's card lists all their invoices. A longer search text couldn't find them, because the whole name may be typed already. */
const OLDER_INVOICES = 'These are the newest invoices. Open the patient to see others.';

/**
 * Says that the results leave out other matches, or since which day this computer has all invoices. Returns null if nothing is
 * missing, or if only screens were found. The user was then probably looking for a screen.
 */
export function explainMissing(query: string, found: Found, sections: readonly ChoiceSection[]): string | null {
  const { patients, invoices, otherPatients, hasMoreInvoices, completeFrom } = found;
  if (otherPatients.length > 0) return notAllPatientsText(query, patients);
  if (hasMoreInvoices) {
    const areOfPatients = invoices.every(({ patientInvoice }) => patients.some(({ id }) => id === patientInvoice.patientId));
    return areOfPatients ? OLDER_INVOICES : notAllInvoicesText(true);
  }
  const hasOnlyScreens = sections.length > 0 && patients.length + invoices.length === 0;
  return hasOnlyScreens || !completeFrom ? null : completeFromText(completeFrom);
}

/** Returns the invoices with the typed short number, such as "R1-003". `invoices` and the result start with the newest. */
function findInvoicesByDayNumber(typed: string, invoices: readonly PatientInvoiceLine[]) {
  const numbered = invoices.map(({ patientInvoice: { id, number, labBusinessDay }, state }) => ({
    id,
    dayNumber: formatDayNumber(number),
    day: labBusinessDay,
    isDue: state.balanceDuePaise > 0,
  }));
  return findByDayNumber(typed, numbered);
}

function patientChoice(patient: ListedPatient, spell: (name: string) => string, { openTarget }: Opens): Choice {
  const { id, name, phone, ...who } = patient;
  return {
    key: `patient:${id}`,
    parts: [name, whoText(who), ...(phone ? [phone] : [])],
    names: [spell(name), phone],
    patient,
    open: () => openTarget({ kind: 'patient', id, name }),
  };
}

function invoiceChoice(
  line: PatientInvoiceLine,
  difference: Difference | undefined,
  timeZone: string | null,
  { openTarget }: Opens,
): Choice {
  const { id, number, placedAt } = line.patientInvoice;
  const patient = listedPatientOf(line);
  return {
    key: `patient-invoice:${id}`,
    parts: [
      number,
      patient?.name ?? UNHELD_PATIENT,
      ...(patient && difference ? [whoText(patient)] : []),
      ...(difference?.phone ? [difference.phone] : []),
      ...(timeZone ? [formatWhen(placedAt, timeZone)] : []),
      paymentStatus(line),
    ],
    names: [number, line.patientName, line.patientPhone],
    patient,
    open: () => openTarget({ kind: 'patient-invoice', id, number }),
  };
}

function screenChoices({ id: group, label, entries }: MenuGroup, query: string, { openEntry }: Opens): Choice[] {
  return entries
    .filter(entry => entryMatches(entry, query))
    .map(entry => ({
      key: `screen:${group}:${entry.id}`,
      parts: [entry.label, label],
      names: entryNames(entry),
      patient: null,
      open: () => openEntry(group, entry.id, matchedTab(entry, query)),
    }));
}
