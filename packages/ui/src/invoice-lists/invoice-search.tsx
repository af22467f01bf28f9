import type { WorkInvoiceLine } from '@orvane/application';
import { isOneOfNames, type Names, sortExactNamesFirst, spellAsTyped } from '@orvane/domain';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, MailboxSearch, Notice, noteOpeningFailed, READS_MS } from '@orvane/ui-kit';
import { useContext, useState } from 'react';
import { explainSeveralPatients, type PatientInList, severalPatientsText } from '../patients/namesakes.ts';
import { ListSearch, type ListSearchProps } from '../reading/list-search.tsx';
import { shortDay } from '../words/time-text.ts';
import type { InvoiceRow } from './invoice-row.tsx';
import { EARLIER_DAY_TOO, isDayNumber } from './typed-day-number.ts';
import type { ClosestMatch } from './unlisted.ts';

type InvoiceSearchProps = Omit<ListSearchProps, 'placeholder' | 'open'> & {
  /** The rows that match the text in the search box. */
  rows: readonly InvoiceRow[];
  /** The id of the open invoice, even if the list no longer contains this invoice. */
  openId: string | null;
  onOpen: (id: string) => void;
  /**
   * Opens the invoice whose number was typed into the search box, even if a filter hides it. Undefined if the typed text isn't
   * the number of an invoice of the day shown.
   */
  openNumbered: (() => void) | undefined;
  /** The invoice of the day shown that has the typed number, if this screen can't list it. */
  unlistedInvoiceWithNumber?: WorkInvoiceLine | undefined;
  /**
   * Set if the user may also mean an unfinished invoice of an earlier day with the typed number. Enter then calls this function
   * instead of `openNumbered`. The list must show these invoices, even if a filter hides one of them.
   */
  showSameNumbers?: (() => void) | undefined;
  /** The invoices that match the typed text and for which something is still to be done on the screen. A filter may hide them. */
  waiting?: readonly WorkInvoiceLine[];
  /** Called if Enter opens nobody because the typed text fits several patients. The list must then show `waiting`. */
  showWaiting?: () => void;
  /** Returns invoices that aren't in the list, although the user may mean one of them and not the closest match. */
  findUnlisted?: (closest: ClosestMatch) => readonly WorkInvoiceLine[];
  /** The day whose invoices open by their number. Null for today. */
  day?: string | null;
};

/**
 * A single letter in the search box may be a shortcut that was meant for the open invoice, such as P for a payment. It must not
 * open another patient's invoice, where the next P would start a payment.
 */
const isSingleLetter = (typed: string) => /^[\p{L}\p{M}]$/u.test(typed);

/** The text for which Enter opened nothing, and why. */
type Unopened = { value: string; reason: string };

/** The search box of a list of invoices. Enter opens the invoice with the typed number, or else the best match. */
export function InvoiceSearch(props: InvoiceSearchProps) {
  const {
    rows,
    openId,
    onOpen,
    openNumbered,
    unlistedInvoiceWithNumber,
    showSameNumbers,
    waiting = [],
    showWaiting,
    findUnlisted = () => [],
    day = null,
    ...search
  } = props;
  const { value } = search;
  const dayText = day ? shortDay(day) : 'today';
  const isNumber = isDayNumber(value.trim());
  const isLetter = isSingleLetter(value.trim());
  const [unopened, setUnopened] = useState<Unopened | null>(null);
  const { hasOpenedNobody } = useContext(MailboxSearch);
  /** Whether to say why Enter opened nothing. False once the user types or chooses an invoice. */
  const saysWhy = unopened?.value === value && hasOpenedNobody && rows.length > 0;
  function openNothing(reason: string): false {
    setUnopened({ value, reason });
    // Where results are entered, the next keys may be a value.
    ignoreTypingAfterNothingOpened(search.leadsToWork ? LOOKS_UP_MS : READS_MS);
    return false;
  }
  const explainUnlisted = ({ name }: PatientInList) => `${name}’s invoice of ${dayText} isn’t in this list.`;
  function explainUnopenedNumber(): string {
    if (unlistedInvoiceWithNumber) return explainUnlisted(unlistedInvoiceWithNumber.patient);
    const listed = rows.length === 1 ? 'this one' : 'one of them';
    return `Enter opens an invoice by its number only if exactly one invoice of ${dayText} has that number. Invoices of all counters are included. Press ↓ to go to ${listed}.`;
  }
  function openMeant() {
    if (openId !== null && value.trim() === '') return onOpen(openId);
    // The letter was probably meant for the open invoice, so this invoice stays visible, unless a search has hidden it.
    if (isLetter) return hasOpenedNobody ? false : noteOpeningFailed();
    const spell = spellAsTyped(value);
    const namesOf = (patient: PatientInList): Names => [spell(patient.name), patient.phone];
    const namesOfRow = ({ patient }: InvoiceRow): Names => (patient ? namesOf(patient) : []);
    // A text such as "98-470" looks like an invoice number but may be part of a phone number. So Enter opens a row only if its
    // whole name or phone number was typed.
    const meant = isNumber ? rows.filter(row => isOneOfNames(value, namesOfRow(row))) : rows;
    const [closest] = sortExactNamesFirst(meant, value, namesOfRow);
    if (!closest) return isNumber && openNothing(explainUnopenedNumber());
    const { id, patient } = closest;
    if (!patient || value.trim() === '') return onOpen(id);
    const patientsOf = (lines: readonly WorkInvoiceLine[]) => lines.map(line => line.patient);
    const listed = [...rows.flatMap(row => row.patient ?? []), ...patientsOf(waiting)];
    const unlisted = findUnlisted({ id, patient });
    const patients = [...patientsOf(unlisted), ...listed];
    const several = explainSeveralPatients(value, patient, patients);
    if (several) {
      showWaiting?.();
      return openNothing(severalPatientsText(value, patient, listed) ?? `${several}, and not all are in this list.`);
    }
    if (unlisted.some(line => line.patient.id === patient.id)) return openNothing(explainUnlisted(patient));
    // The best match may be a patient who isn't listed. Enter must not open another one instead.
    const [named] = sortExactNamesFirst(patients, value, namesOf);
    if (named && named.id !== patient.id) return openNothing(`${named.name} isn’t in this list.`);
    return onOpen(id);
  }
  function openNumberedOrShowSame() {
    if (!showSameNumbers) return openNumbered?.();
    showSameNumbers();
    return openNothing(EARLIER_DAY_TOO);
  }
  const open = isNumber && openNumbered ? openNumberedOrShowSame : openMeant;
  return (
    <>
      <ListSearch
        {...search}
        placeholder="Search by invoice no., name or phone"
        open={open}
        selectsOnEnter={isLetter || isNumber}
      />
      <Notice tone="done">{saysWhy && unopened.reason}</Notice>
    </>
  );
}
