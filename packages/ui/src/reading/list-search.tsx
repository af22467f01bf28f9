import { removeDirectionSigns } from '@orvane/domain';
import {
  ignorePressAndTypingUntilNoticeClosed,
  isIncompletePress,
  LOOKS_UP_MS,
  leadsAlong,
  noteOpening,
  noteOpeningFailed,
  SearchField,
} from '@orvane/ui-kit';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';

export type ListSearchProps = {
  /** The accessible name of the search box, such as "Search invoices". */
  label: string;
  placeholder: string;
  value: string;
  onChange: (typed: string) => void;
  /** Opens the row that matches the typed text. Undefined if there is no match. */
  open: (() => void) | undefined;
  /** Whether the response for the typed text hasn't arrived yet. */
  isLooking?: boolean;
  /**
   * Whether Enter moves the focus into the opened record. If so, keys are ignored after Enter until the focus has moved, because
   * they would change the search.
   */
  leadsToWork?: boolean;
  /** If true, Enter selects the typed text, so that the next key replaces it. */
  selectsOnEnter?: boolean;
};

/** The search box above a list. Enter opens a matching row, and Esc clears the box. */
export function ListSearch(props: ListSearchProps) {
  const {
    value,
    onChange,
    open = noteOpeningFailed,
    isLooking = false,
    leadsToWork = false,
    selectsOnEnter = false,
    ...field
  } = props;
  // Set if Enter was pressed while the search was still running, as happens with fast typing and barcode scanners. The matching
  // row opens when the search has finished.
  const [opensNext, setOpensNext] = useState(false);
  useEffect(() => {
    if (!opensNext || isLooking) return;
    setOpensNext(false);
    open();
  });

  /**
   * When the last key press failed to open another record, although the user may think that it did. This happens with ↑ and ↓,
   * and with an Esc that cancels a search before Enter could open its result.
   */
  const failedMoveAt = useRef(Number.NEGATIVE_INFINITY);

  function takeKey(event: KeyboardEvent<HTMLInputElement>) {
    if (isIncompletePress(event.nativeEvent) || event.ctrlKey || event.altKey || event.metaKey) return;
    // Arrow keys choose no row while the box holds text, however long the user waits before the next key.
    const isAfterFailedMove =
      event.timeStamp - failedMoveAt.current < (value.trim() === '' ? LOOKS_UP_MS : Number.POSITIVE_INFINITY);
    const isCancelling = event.key === 'Escape' && opensNext;
    failedMoveAt.current = leadsAlong(event) || isCancelling ? event.timeStamp : Number.NEGATIVE_INFINITY;
    // If the user wanted to go to another record, the search box may still have the focus. Enter is then ignored, because it
    // would open the old record or the first match.
    if (event.key === 'Enter' && isAfterFailedMove) return ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
    if (event.key === 'Enter') {
      // Prevents Enter from also clicking the control that gets the focus.
      event.preventDefault();
      if (selectsOnEnter) event.currentTarget.select();
      if (leadsToWork) noteOpening();
      if (isLooking) setOpensNext(true);
      else open();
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
      value={value}
      onChange={event => {
        setOpensNext(false);
        // The text may also change without a key press that `takeKey` notes, for example by Ctrl+V.
        failedMoveAt.current = Number.NEGATIVE_INFINITY;
        onChange(removeDirectionSigns(event.target.value));
      }}
      onKeyDown={takeKey}
      onBlur={() => {
        setOpensNext(false);
        failedMoveAt.current = Number.NEGATIVE_INFINITY;
      }}
    />
  );
}
