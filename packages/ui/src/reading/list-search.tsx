import { withoutDirectionSigns } from '@orvane/domain';
import { awaitOpening, endOpening, SearchField } from '@orvane/ui-kit';
import { type KeyboardEvent, useEffect, useState } from 'react';

export type ListSearchProps = {
  /** For screen readers: "Search invoices". */
  label: string;
  placeholder: string;
  value: string;
  onChange: (typed: string) => void;
  /** Opens what the list shows for this very text; undefined while that is nothing. */
  open: (() => void) | undefined;
  /** The answer to this text is still to come. */
  isLooking?: boolean;
  /** What hands type into at once, knowing the way by heart, as a selector: their keys wait for it. */
  typesInto?: string | undefined;
};

/** The search over a list that people work through: Enter opens one of its rows, Esc empties the box. */
export function ListSearch({ value, onChange, open = endOpening, isLooking = false, typesInto, ...field }: ListSearchProps) {
  // What is typed quickly, or by a scanner, has its Enter before its answer.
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
      if (typesInto !== undefined) awaitOpening(typesInto);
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
      {...field}
      data-types-into={typesInto}
      value={value}
      onChange={event => {
        setOpensNext(false);
        onChange(withoutDirectionSigns(event.target.value));
      }}
      onKeyDown={takeKey}
      onBlur={() => setOpensNext(false)}
    />
  );
}
