import { useCallback, useRef, useState } from 'react';

/**
 * Which record of a list is open: the chosen one while it is among `within`, or else the first that the list shows. Typing makes
 * its record the chosen one and keeps it open, so that no search, no order and no new reading slides another form under the hand.
 */
export function useOpenRecord<Row extends { id: string }>(all: readonly Row[], listed: readonly Row[], within = all) {
  const [chosen, setChosen] = useState<string | null>(null);
  const [typedOver, setTypedOver] = useState<Row | null>(null);
  // What was typed over stays once it is saved, until the next search, though the last one may hide it.
  const [isKept, setKept] = useState(false);
  const open =
    (typedOver || isKept ? all : within).find(({ id }) => id === (typedOver?.id ?? chosen)) ?? typedOver ?? listed[0] ?? null;
  const latestOpen = useRef(open);
  latestOpen.current = open;

  const choose = useCallback((id: string | null) => {
    setChosen(id);
    setKept(false);
  }, []);

  /** The open record's form says whether it holds typing. */
  const onTyping = useCallback((hasTyping: boolean) => {
    const row = latestOpen.current;
    setTypedOver(hasTyping ? row : null);
    if (!hasTyping || !row) return;
    setChosen(row.id);
    setKept(true);
  }, []);

  return { open, choose, hasTyping: typedOver !== null, onTyping, onSearch: () => setKept(typedOver !== null) };
}
