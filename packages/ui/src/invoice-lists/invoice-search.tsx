import { calendarDate } from '@orvane/domain';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, MailboxSearch, Notice, noteOpeningFailed, READS_MS } from '@orvane/ui-kit';
import { useContext, useState } from 'react';
import { ListSearch, type ListSearchProps } from '../reading/list-search.tsx';
import { dayUnlessToday } from '../words/time-text.ts';
import { type FoundInvoice, findMeant, type SearchedDays } from './find-meant.ts';
import type { InvoiceRow } from './invoice-row.tsx';
import { isDayNumber } from './typed-day-number.ts';

type InvoiceSearchProps = Omit<ListSearchProps, 'placeholder' | 'open'> & {
  /** The rows of the list. */
  rows: readonly InvoiceRow[];
  /** The id of the open invoice, even if the list no longer contains this invoice. */
  openId: string | null;
  onOpen: (id: string) => void;
  /** Returns the invoices that match the typed text. Only called after Enter, because there can be thousands. */
  findMatches: () => readonly FoundInvoice[];
  /** Null until the list has loaded. */
  days: SearchedDays | null;
  /** Called if the list must show only these invoices, even if a filter hides them. */
  showOnly: (ids: readonly string[]) => void;
};

/**
 * A single letter in the search box may be a shortcut that was meant for the open invoice, such as P for a payment. It must not
 * open another patient's invoice, where the next P would start a payment.
 */
const isSingleLetter = (typed: string) => /^[\p{L}\p{M}]$/u.test(typed);

/** Stored when Enter opens nothing. `value` is the typed text, and `listed` the ids of the invoices that were listed at that moment. */
type Unopened = { value: string; reason: string; listed: ReadonlySet<string> };

/**
 * The search box of a list of invoices. Enter opens the likeliest invoice if the typed text can mean only one patient. Otherwise, the
 * list shows the invoices of all these patients, and the user chooses.
 */
export function InvoiceSearch(props: InvoiceSearchProps) {
  const { rows, openId, onOpen, findMatches, days, showOnly, ...search } = props;
  const { value } = search;
  const typed = value.trim();
  const isNumber = isDayNumber(typed);
  const isLetter = isSingleLetter(typed);
  const [unopened, setUnopened] = useState<Unopened | null>(null);
  const { hasOpenedNobody } = useContext(MailboxSearch);
  /** Whether to say why Enter opened nothing. False once the user types or chooses an invoice. */
  const saysWhy = unopened?.value === value && hasOpenedNobody && rows.length > 0;
  function openNothing(reason: string, listed: ReadonlySet<string>): false {
    setUnopened({ value, reason, listed });
    // Where results are entered, the next keys may be a value.
    ignoreTypingAfterNothingOpened(search.takesResults ? LOOKS_UP_MS : READS_MS);
    return false;
  }
  function openMeant() {
    if (typed === '') {
      const id = openId ?? rows[0]?.id;
      return id !== undefined && onOpen(id);
    }
    // The letter was probably meant for the open invoice, so this invoice stays visible, unless a search has hidden it.
    if (isLetter) return hasOpenedNobody ? false : noteOpeningFailed();

    if (!days) return false;
    // After Enter has opened nothing, the list may show more matches. Another Enter must not open one of them.
    const listed = saysWhy ? unopened.listed : new Set(rows.map(({ id }) => id));
    const meant = findMeant(typed, findMatches(), listed, days);
    const [likeliest] = meant;
    if (!likeliest) return isNumber && openNothing(explainUnknownNumber(days), listed);
    const ids = meant.filter(({ canShow }) => canShow).map(({ patientInvoiceId }) => patientInvoiceId);
    // Only a number removes rows. After a part of a name, the user may still look for a patient who is less likely.
    const idsToShow = isNumber ? ids : [...listed, ...ids];
    if (meant.some(({ patient }) => patient.id !== likeliest.patient.id)) {
      showOnly(idsToShow);
      const howToChoose = ids.length === meant.length ? '. Press ↑ or ↓ to choose one.' : ', and not all are in this list.';
      return openNothing(`Several patients match “${typed}”${howToChoose}`, listed);
    }
    if (!likeliest.canShow) return openNothing(explainMissing(likeliest, days), listed);
    if (!listed.has(likeliest.patientInvoiceId)) showOnly(idsToShow);
    return onOpen(likeliest.patientInvoiceId);
  }
  return (
    <>
      <ListSearch
        {...search}
        placeholder="Search by invoice no., name or phone"
        open={openMeant}
        selectsOnEnter={isLetter || isNumber}
      />
      <Notice tone="done">{saysWhy && unopened.reason}</Notice>
    </>
  );
}

const explainUnknownNumber = ({ labBusinessDay, today }: SearchedDays) =>
  `No invoice of ${dayUnlessToday(labBusinessDay, today) ?? 'today'} has this number. Press ↑ or ↓ to choose another.`;

function explainMissing({ patient, placedAt }: FoundInvoice, { today, timeZone }: SearchedDays): string {
  const day = dayUnlessToday(calendarDate(placedAt, timeZone), today) ?? 'today';
  return `${patient.name}’s invoice of ${day} isn’t in this list.`;
}
