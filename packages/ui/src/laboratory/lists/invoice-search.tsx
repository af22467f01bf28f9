import { awaitOpening, endOpening, SearchField } from '@orvane/ui-kit';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { isDayNumber } from './typed-day-number.ts';

type InvoiceSearchProps = {
  /** For screen readers: "Search invoices". */
  label: string;
  value: string;
  onChange: (typed: string) => void;
  /** Opens the first row of what the list shows for this very text; undefined while it has none. */
  openFirst: (() => void) | undefined;
  /** For a day number: opens the invoice that it names on the day shown, and lets no filter hide it. */
  openNumbered: (() => void) | undefined;
  /** The answer to this text is still to come. */
  isLooking?: boolean;
  /** Hands know by heart the step that it opens at: what they type on at once waits for that. */
  typesOn?: boolean;
};

/** The search over a list of invoices: Enter opens the first one or that of a day number, Esc empties the box. */
export function InvoiceSearch(props: InvoiceSearchProps) {
  const { label, value, onChange, openFirst, openNumbered, isLooking = false, typesOn = false } = props;
  const open = (isDayNumber(value.trim()) ? openNumbered : openFirst) ?? endOpening;
  // A number typed quickly, or by a scanner, has its Enter before its answer.
  const [opensNext, setOpensNext] = useState(false);
  useEffect(() => {
    if (!opensNext || isLooking) return;
    setOpensNext(false);
    open();
  });

  function takeKey(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.key === 'Enter') {
      // It must not press what takes the focus by it.
      event.preventDefault();
      if (typesOn) awaitOpening('[data-by-heart]');
      if (isLooking) setOpensNext(true);
      else open();
    }
    if (event.key !== 'Escape' || value === '') return;
    // Not for the screen around it.
    event.preventDefault();
    event.stopPropagation();
    setOpensNext(false);
    onChange('');
  }

  return (
    <SearchField
      label={label}
      placeholder="Search by invoice no., name or phone"
      value={value}
      onChange={event => {
        setOpensNext(false);
        onChange(event.target.value);
      }}
      onKeyDown={takeKey}
      onBlur={() => setOpensNext(false)}
    />
  );
}
