import { isNamed, type Names, namedFirst } from '@orvane/domain';
import { endOpening, type MailboxItem } from '@orvane/ui-kit';
import { ListSearch, type ListSearchProps } from '../../reading/list-search.tsx';
import { isDayNumber } from './typed-day-number.ts';

/** An invoice in a list, with the name and the phone of its patient. */
export type InvoiceRow = MailboxItem & { names: Names };

type InvoiceSearchProps = Omit<ListSearchProps, 'placeholder' | 'open'> & {
  /** What the list shows for this very text. */
  rows: readonly InvoiceRow[];
  /** The open one, which the list may lack by now. */
  openId: string | null;
  onOpen: (id: string) => void;
  /** For a day number: opens the invoice that it names on the day shown, and lets no filter hide it. */
  openNumbered: (() => void) | undefined;
};

/**
 * The search over a list of invoices: Enter opens that of a day number, that of the patient who is named whole, or the first. From an
 * empty box it leads back to the open one.
 */
export function InvoiceSearch({ rows, openId, onOpen, openNumbered, ...search }: InvoiceSearchProps) {
  const { value } = search;
  const isNumber = isDayNumber(value.trim());
  function openMeant() {
    if (openId !== null && value.trim() === '') return onOpen(openId);
    // What reads as a day number may be a phone with one dash, and else means none of these.
    const meant = isNumber ? rows.filter(({ names }) => isNamed(value, names)) : rows;
    const [closest] = namedFirst(meant, value, ({ names }) => names);
    if (closest) onOpen(closest.id);
    else endOpening();
  }
  const open = (isNumber && openNumbered) || openMeant;
  return <ListSearch {...search} placeholder="Search by invoice no., name or phone" open={open} />;
}
