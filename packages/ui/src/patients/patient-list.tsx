// The list of patients: its order, its rows, and who stays open when it is read again.

import type { ListedPatient } from '@orvane/application';
import { sortNamedFirst } from '@orvane/domain';
import { shortDay } from '@orvane/templates/table';
import type { MailboxItem } from '@orvane/ui-kit';
import { shortAge } from './patient-text.ts';

export const SORTS = [
  { value: 'visit', label: 'Last visit' },
  { value: 'name', label: 'Name' },
] as const;

export type PatientOrder = (typeof SORTS)[number]['value'];

const names = new Intl.Collator();

const byName = (a: ListedPatient, b: ListedPatient) => names.compare(a.name, b.name);

/** The newest visit first; whoever was never billed comes last. */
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
  title: name,
  aside: lastVisitDay !== null && <span className="text-muted">{shortDay(lastVisitDay)}</span>,
  detail: `${shortAge(age)} ${sex.charAt(0).toUpperCase()} · ${phone || 'no phone'}`,
});

export type ListAnswer = {
  /** In the list's order. */
  rows: readonly ListedPatient[];
  /** The text that they answer, if it is the first time. */
  newSearch: string | null;
};

/**
 * Who is open after a list was read: the person works on one patient, while others move to the top of the list or leave it.
 * Only a new search opens whom it names, or else its first row, and not over typing that would be lost.
 */
export function openAfter(open: ListedPatient | null, { rows, newSearch }: ListAnswer, hasTyping: boolean): ListedPatient | null {
  const row = rows.find(({ id }) => id === open?.id);
  if (newSearch === null || hasTyping) return row ?? open ?? rows[0] ?? null;
  // Of several people of that name the open one stays.
  const [closest] = sortNamedFirst(row ? [row, ...rows] : rows, newSearch, ({ name, phone }) => [name, phone]);
  return closest ?? open;
}
