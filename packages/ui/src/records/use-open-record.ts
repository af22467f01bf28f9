import { useOwnRow } from '@orvane/ui-kit';
import { useCallback, useRef, useState } from 'react';

/**
 * Which record of a list is open: the chosen one while it is among `within`, or else the first that the list shows. Until one is
 * chosen or searched for, one's own of the last time comes before the first. Typing makes its record the chosen one and keeps it
 * open, so that no search, no order and no new reading slides another form under the hand.
 */
export function useOpenRecord<Row extends { id: string }>(
  all: readonly Row[],
  listed: readonly Row[],
  search: string,
  within = all,
) {
  const [chosen, setChosen] = useState<string | null>(null);
  const [own, setOwn] = useState(useOwnRow());
  const [typedOver, setTypedOver] = useState<Row | null>(null);
  // What was changed stays until another is chosen or sought, though the list may show it no longer: the next press is for it too.
  const [isKept, setKept] = useState(false);
  const first = (search.trim() === '' && within.find(({ id }) => id === own)) || listed[0];
  const open =
    (typedOver || isKept ? all : within).find(({ id }) => id === (typedOver?.id ?? chosen)) ?? typedOver ?? first ?? null;
  const latestOpen = useRef(open);
  // While drawing: the forms of the record before report as they close, sooner than any effect could write it.
  latestOpen.current = open;

  const choose = useCallback((id: string | null) => {
    setChosen(id);
    setOwn(null);
    setKept(false);
  }, []);

  /** A record is changed. */
  const stayAt = useCallback((id: string) => {
    setChosen(id);
    setOwn(null);
    setKept(true);
  }, []);

  /** The open record was changed: nobody may have chosen it, and the next one must not come under the hand. */
  const stay = useCallback(() => setChosen(now => now ?? latestOpen.current?.id ?? null), []);

  /** The open record's form says whether it holds typing. */
  const onTyping = useCallback(
    (hasTyping: boolean) => {
      const row = latestOpen.current;
      setTypedOver(hasTyping ? row : null);
      if (hasTyping && row) stayAt(row.id);
    },
    [stayAt],
  );

  return { open, choose, stay, stayAt, onTyping, onSearch: () => setKept(typedOver !== null) };
}
