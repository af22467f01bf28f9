// The list of patients: its order, its rows, and which patient stays open when the list is read again.

import type { ListedPatient } from '@orvane/application';
import { sortExactNamesFirst, spellAsTyped } from '@orvane/domain';
import type { MailboxItem } from '@orvane/ui-kit';
import { NameInRow } from '../../look/name-in-row.tsx';
import { shortAge } from '../../patients/patient-text.ts';
import { shortDay } from '../../words/time-text.ts';

export const SORTS = [
  { value: 'visit', label: 'Last visit' },
  { value: 'name', label: 'Name' },
] as const;

export type PatientOrder = (typeof SORTS)[number]['value'];

const names = new Intl.Collator();

const byName = (a: ListedPatient, b: ListedPatient) => names.compare(a.name, b.name);

/** Sorts by the last visit, the newest first. Patients without a visit come last. */
function byLastVisit(a: ListedPatient, b: ListedPatient): number {
  const [one, other] = [a.lastVisitDay ?? '', b.lastVisitDay ?? ''];
  if (one === other) return byName(a, b);
  return one > other ? -1 : 1;
}

export const orderPatients = (patients: readonly ListedPatient[], order: PatientOrder): ListedPatient[] =>
  patients.toSorted(order === 'name' ? byName : byLastVisit);

export const patientRow = ({ id, name, age, sex, phone, lastVisitDay }: ListedPatient): MailboxItem => ({
  id,
  label: name,
  title: <NameInRow name={name} />,
  aside: lastVisitDay !== null && <span className="text-muted">{shortDay(lastVisitDay)}</span>,
  detail: `${shortAge(age)} ${sex.charAt(0).toUpperCase()} · ${phone || 'no phone'}`,
});

export type ListAnswer = {
  /** The patients, in the order in which the screen shows them. */
  rows: readonly ListedPatient[];
  /** The text of a new search. Null if the search box is empty, or if the same text has already found patients. */
  newSearch: string | null;
};

/** The open patient stays after a reload, or if there are unsaved changes. A new search opens the best match. */
export function choosePatientToShow(
  open: ListedPatient | null,
  { rows, newSearch }: ListAnswer,
  hasTyping: boolean,
): ListedPatient | null {
  const row = rows.find(({ id }) => id === open?.id);
  if (newSearch === null || hasTyping) return row ?? open ?? rows[0] ?? null;
  // If several patients match equally well and one of them is already open, that patient stays open.
  const spell = spellAsTyped(newSearch);
  const [closest] = sortExactNamesFirst(row ? [row, ...rows] : rows, newSearch, ({ name, phone }) => [spell(name), phone]);
  return closest ?? open;
}
