import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, MailboxSearch, Notice, noteOpeningFailed, READS_MS } from '@orvane/ui-kit';
import { useContext, useState } from 'react';
import { ListSearch, type ListSearchProps } from '../reading/list-search.tsx';
import { dayUnlessToday } from '../words/time-text.ts';
import { type FoundInvoice, findMeant, type SearchedDays } from './find-meant.ts';
import type { InvoiceRow } from './invoice-row.tsx';
import { isDayNumber } from './typed-day-number.ts';
import type { ShowOnly } from './use-show-only.ts';

type InvoiceSearchProps = Omit<ListSearchProps, 'placeholder' | 'open'> &
  ShowOnly & {
    /** The rows of the list. */
    rows: readonly InvoiceRow[];
    /** The id of the open invoice, even if the list no longer contains this invoice. */
    openId: string | null;
    onOpen: (id: string) => void;
    /** Returns the invoices that match the typed text. Only called after Enter, because there can be thousands. */
    findMatches: () => readonly FoundInvoice[];
    /** Null until the list has loaded. */
    days: SearchedDays | null;
  };

/**
 * A single letter in the search box may be a shortcut that was meant for the open invoice, such as P for a payment. It must not
 * open another patient's invoice, where the next P would start a payment.
 */
const isSingleLetter = (typed: string) => /^[\p{L}\p{M}]$/u.test(typed);

/**
 * The search box of a list of invoices. Enter opens an invoice if the typed text can mean only this one. Otherwise, the list
 * shows all matches, and the user chooses.
 */
export function InvoiceSearch(props: InvoiceSearchProps) {
  const { rows, openId, onOpen, findMatches, days, onlyIds, showOnly, ...search } = props;
  const { value } = search;
  const typed = value.trim();
  const isLetter = isSingleLetter(typed);
  /** The text after which Enter has opened nothing, and what the user can do. */
  const [unopened, setUnopened] = useState<{ value: string; advice: string } | null>(null);
  const { hasOpenedNobody } = useContext(MailboxSearch);
  function openNothing(): false {
    // Where results are entered, the next keys may be a value.
    ignoreTypingAfterNothingOpened(search.takesResults ? LOOKS_UP_MS : READS_MS);
    return false;
  }
  function openMeant() {
    if (typed === '') return openId === null ? openNothing() : onOpen(openId);
    // The letter was probably meant for the open invoice, so this invoice stays visible, unless a search has hidden it.
    if (isLetter) return hasOpenedNobody ? false : noteOpeningFailed();

    if (!days) return false;
    const listed = new Set(rows.map(({ id }) => id));
    const meant = findMeant({ typed, found: findMatches(), listed, hasListedAll: onlyIds !== null, days });
    if (meant?.shown) showOnly(meant.shown);
    if (meant?.opened) return onOpen(meant.opened);
    // After a name that nobody has, the list is empty, so this message isn't shown.
    const reason = meant ? '' : `No invoice of ${dayUnlessToday(days.labBusinessDay, days.today) ?? 'today'} has this number. `;
    setUnopened({ value, advice: `${reason}Press ↑ or ↓ to choose an invoice.` });
    return openNothing();
  }
  return (
    <>
      <ListSearch
        {...search}
        placeholder="Search by invoice no., name or phone"
        open={openMeant}
        selectsOnEnter={isLetter || isDayNumber(typed)}
      />
      <Notice tone="done">{unopened?.value === value && hasOpenedNobody && rows.length > 0 && unopened.advice}</Notice>
    </>
  );
}
