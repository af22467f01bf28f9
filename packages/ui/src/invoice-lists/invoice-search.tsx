import { isOneOfNames, type Names, sortExactNamesFirst } from '@orvane/domain';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, type MailboxItem, Notice, noteOpeningFailed } from '@orvane/ui-kit';
import { useState } from 'react';
import { ListSearch, type ListSearchProps } from '../reading/list-search.tsx';
import { shortDay } from '../words/time-text.ts';
import { isDayNumber } from './typed-day-number.ts';

/** An invoice in a list, with the name and the phone of its patient. */
export type InvoiceRow = MailboxItem & { names: Names };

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
  /** The day whose invoices open by their number. Null for today. */
  day?: string | null;
};

/**
 * A single letter in the search box may be a shortcut that was meant for the open invoice, such as P for a payment. It must not
 * open another patient's invoice, where the next P would start a payment.
 */
const isSingleLetter = (typed: string) => /^[\p{L}\p{M}]$/u.test(typed);

/** The search box of a list of invoices. Enter opens the invoice with the typed number, or else the best match. */
export function InvoiceSearch({ rows, openId, onOpen, openNumbered, day = null, ...search }: InvoiceSearchProps) {
  const { value } = search;
  const isNumber = isDayNumber(value.trim());
  const isLetter = isSingleLetter(value.trim());
  /** The typed number for which Enter opened nothing, and the invoice that was open then. */
  const [unopened, setUnopened] = useState<{ value: string; openId: string | null } | null>(null);
  const isUnopened = unopened?.value === value && unopened.openId === openId && rows.length > 0;
  function openMeant() {
    if (openId !== null && value.trim() === '') return onOpen(openId);
    if (isLetter) return noteOpeningFailed();
    // A text such as "98-470" looks like an invoice number but may be part of a phone number. So Enter opens a row only if its
    // whole name or phone number was typed.
    const meant = isNumber ? rows.filter(({ names }) => isOneOfNames(value, names)) : rows;
    const [closest] = sortExactNamesFirst(meant, value, ({ names }) => names);
    if (closest) return onOpen(closest.id);
    if (!isNumber) return noteOpeningFailed();
    setUnopened({ value, openId });
    ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }
  const open = (isNumber && openNumbered) || openMeant;
  return (
    <>
      <ListSearch
        {...search}
        placeholder="Search by invoice no., name or phone"
        open={open}
        selectsOnEnter={isLetter || isNumber}
      />
      <Notice tone="done">
        {isUnopened &&
          `Enter opens an invoice by its number only if exactly one invoice of ${day ? shortDay(day) : 'today'} has it. Press ↓ to go to ${rows.length === 1 ? 'this one' : 'one of them'}.`}
      </Notice>
    </>
  );
}
