import { useCallback, useRef, useState } from 'react';

/**
 * Which record of a list is open: the chosen one, or else the first that the list shows. Typing makes its record the chosen one
 * and keeps it open, so that no search, no order and no new reading slides another form under the hand.
 */
export function useOpenRecord<Row extends { id: string }>(all: readonly Row[], listed: readonly Row[]) {
  const [chosen, choose] = useState<string | null>(null);
  const [typedOver, setTypedOver] = useState<Row | null>(null);
  const open = all.find(({ id }) => id === (typedOver?.id ?? chosen)) ?? typedOver ?? listed[0] ?? null;
  const latestOpen = useRef(open);
  latestOpen.current = open;

  /** The open record's form says whether it holds typing. */
  const onTyping = useCallback((hasTyping: boolean) => {
    const row = latestOpen.current;
    setTypedOver(hasTyping ? row : null);
    if (hasTyping && row) choose(row.id);
  }, []);

  return { open, chosen, choose, hasTyping: typedOver !== null, onTyping };
}
