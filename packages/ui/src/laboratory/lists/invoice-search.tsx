import { matchesFullName, type Names, sortNamedFirst } from '@orvane/domain';
import { dropHeldKeys, type MailboxItem } from '@orvane/ui-kit';
import { ListSearch, type ListSearchProps } from '../../reading/list-search.tsx';
import { isDayNumber } from './typed-day-number.ts';

/** An invoice in a list, with the name and the phone of its patient. */
export type InvoiceRow = MailboxItem & { names: Names };

type InvoiceSearchProps = Omit<ListSearchProps, 'placeholder' | 'open'> & {
  /** The rows that match the text in the search box. */
  rows: readonly InvoiceRow[];
  /** The id of the open invoice, which may have left the list. */
  openId: string | null;
  onOpen: (id: string) => void;
  /** Set if the text is the day number of an invoice on the day shown. Opens that invoice, even if a filter hides it. */
  openNumbered: (() => void) | undefined;
};

/**
 * A user who thinks that the open invoice has the focus may press the key of a step, such as P for a payment. As a search, the
 * letter would open another patient's invoice, and the next P would pay that invoice.
 */
const isSingleLetter = (typed: string) => /^[\p{L}\p{M}]$/u.test(typed);

/**
 * The search box of a list of invoices. Enter opens the invoice with the typed day number, else the patient whose whole name was
 * typed, else the first row. A single letter opens nothing. If the box is empty, Enter returns to the open invoice.
 */
export function InvoiceSearch({ rows, openId, onOpen, openNumbered, ...search }: InvoiceSearchProps) {
  const { value } = search;
  const isNumber = isDayNumber(value.trim());
  const isLetter = isSingleLetter(value.trim());
  function openMeant() {
    if (openId !== null && value.trim() === '') return onOpen(openId);
    if (isLetter) return dropHeldKeys();
    // A text such as "98-470" looks like a day number but may be a phone. It then only opens a row whose whole name or phone was
    // typed.
    const meant = isNumber ? rows.filter(({ names }) => matchesFullName(value, names)) : rows;
    const [closest] = sortNamedFirst(meant, value, ({ names }) => names);
    if (closest) onOpen(closest.id);
    else dropHeldKeys();
  }
  const open = (isNumber && openNumbered) || openMeant;
  return <ListSearch {...search} placeholder="Search by invoice no., name or phone" open={open} selectsOnEnter={isLetter} />;
}
