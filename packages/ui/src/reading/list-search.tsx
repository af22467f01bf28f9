import { removeDirectionSigns } from '@orvane/domain';
import {
  ignorePressAndTypingUntilNoticeClosed,
  ignoreTypingAfterNothingOpened,
  isIncompletePress,
  LOOKS_UP_MS,
  leadsAlong,
  MailboxSearch,
  noteOpening,
  noteOpeningFailed,
  READS_MS,
  SearchField,
} from '@orvane/ui-kit';
import { type KeyboardEvent, useContext, useEffect, useRef, useState } from 'react';

export type ListSearchProps = {
  /** The accessible name of the search box, such as "Search invoices". */
  label: string;
  placeholder: string;
  value: string;
  onChange: (typed: string) => void;
  onPointerDown?: () => void;
  /** Opens the row that matches the typed text, or returns false if it opens none. Undefined if there is no match. */
  open: (() => unknown) | undefined;
  /** Whether the response for the typed text hasn't arrived yet. */
  isLooking?: boolean;
  /**
   * Whether Enter moves the focus into the opened record, which is the default. Keys are then ignored after Enter until the focus has
   * moved, because they would change the search.
   */
  recordTakesFocus?: boolean;
  /** Whether results are entered in the opened record. After Enter, the next keys may then be a value. */
  takesResults?: boolean;
  /** If true, Enter selects the typed text, so that the next key replaces it. */
  selectsOnEnter?: boolean;
};

/** The search box above a list. Enter opens a matching row, and Esc clears the box. */
export function ListSearch(props: ListSearchProps) {
  const { value, onChange, open, isLooking = false, selectsOnEnter = false, ...rest } = props;
  const { recordTakesFocus = true, takesResults = false, ...field } = rest;
  // Set if Enter was pressed while the search was still running, as happens with fast typing and barcode scanners. The matching
  // row opens when the search has finished.
  const [opensNext, setOpensNext] = useState(false);
  const { noteOutcome } = useContext(MailboxSearch);
  function openMatch() {
    const hasOpened = open !== undefined && open() !== false;
    if (!hasOpened) noteOpeningFailed();
    noteOutcome(hasOpened || value.trim() === '' ? 'opened' : 'nobody');
  }
  useEffect(() => {
    if (!opensNext || isLooking) return;
    setOpensNext(false);
    openMatch();
  });

  /**
   * The last key press in the box. `givesUp` is true for an Esc that ended a search after Enter, but before a record opened. The
   * user may then think that the record is open.
   */
  const lastKey = useRef<{ event: KeyboardEvent; givesUp: boolean }>(null);

  /** After this time, the user has looked at the screen again. Where results are entered, the next keys may be a value. */
  const looksUpMs = takesResults ? LOOKS_UP_MS : READS_MS;

  function stopOpening() {
    if (opensNext) noteOutcome('nobody');
    setOpensNext(false);
    lastKey.current = null;
  }

  function takeKey(event: KeyboardEvent<HTMLInputElement>) {
    if (isIncompletePress(event.nativeEvent) || event.ctrlKey || event.altKey || event.metaKey) return;
    const last = lastKey.current;
    const isSoon = last !== null && event.timeStamp - last.event.timeStamp < looksUpMs;
    const isAfterGivingUp = isSoon && last.givesUp;
    const isAfterArrow = isSoon && leadsAlong(last.event);
    const isAfterEnter = opensNext || (isSoon && last.event.key === 'Enter' && value !== '');
    lastKey.current = { event, givesUp: event.key === 'Escape' && isAfterEnter };
    // If the user wanted to go to another record, the search box may still have the focus. Enter is then ignored, because it
    // would open the old record or the first match. After a search was given up, ↑ and ↓ are ignored too, because they would start
    // from the old record.
    if ((event.key === 'Enter' && isAfterArrow) || ((event.key === 'Enter' || leadsAlong(event)) && isAfterGivingUp)) {
      lastKey.current = null;
      return ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
    }
    // A second Esc moves the focus to the row of the old record. What is typed next may be meant for the record that the user has
    // searched for.
    if (event.key === 'Escape' && isAfterGivingUp) ignoreTypingAfterNothingOpened(looksUpMs);
    if (event.key === 'Enter') {
      // Prevents Enter from also clicking the control that gets the focus.
      event.preventDefault();
      if (selectsOnEnter) event.currentTarget.select();
      if (recordTakesFocus) noteOpening();
      if (isLooking) {
        setOpensNext(true);
        noteOutcome('looking');
      } else openMatch();
    }
    if (event.key !== 'Escape' || value === '') return;
    // Esc only clears the box. It must not also close the page around it.
    event.preventDefault();
    event.stopPropagation();
    setOpensNext(false);
    onChange('');
  }

  return (
    <SearchField
      {...field}
      data-opens-rows=""
      data-is-searching={isLooking || undefined}
      value={value}
      onChange={event => {
        // The text may also change without a key press that `takeKey` notes, for example by Ctrl+V.
        stopOpening();
        onChange(removeDirectionSigns(event.target.value));
      }}
      onKeyDown={takeKey}
      onBlur={stopOpening}
    />
  );
}
