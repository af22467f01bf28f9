import { useLastOpenRowId } from '@orvane/ui-kit';
import { useCallback, useRef, useState } from 'react';

/**
 * Decides which record of a list is open. A record with unsaved text stays open. Otherwise, the record that the user selected is
 * open, if `within` contains it. If there is no such record, the first row of `listed` opens. When the user returns to the list
 * without a search, the record that was open before opens instead of the first row.
 */
export function useSelectedOrFirstRecord<Row extends { id: string }>(
  all: readonly Row[],
  listed: readonly Row[],
  search: string,
  within = all,
) {
  const [chosen, setChosen] = useState<string | null>(null);
  const [own, setOwn] = useState(useLastOpenRowId());
  const [typedOver, setTypedOver] = useState<Row | null>(null);
  // Keeps a changed record open even if the list no longer shows it, because the user's next click or key is meant for that
  // record. Selecting another record or searching ends this.
  const [isKept, setKept] = useState(false);
  const first = (search.trim() === '' && within.find(({ id }) => id === own)) || listed[0];
  const open =
    (typedOver || isKept ? all : within).find(({ id }) => id === (typedOver?.id ?? chosen)) ?? typedOver ?? first ?? null;
  const latestOpen = useRef(open);
  // This ref is set during rendering, because an effect would be too late. When a form closes, its cleanup uses the ref, and
  // React runs cleanups before effects.
  latestOpen.current = open;

  const choose = useCallback((id: string | null) => {
    setChosen(id);
    setOwn(null);
    setKept(false);
  }, []);

  /** Selects a changed record and keeps it open, even if the list no longer shows it. */
  const stayAt = useCallback((id: string) => {
    setChosen(id);
    setOwn(null);
    setKept(true);
  }, []);

  /**
   * If the user hasn't selected a record, selects the one that opened automatically. A reload then can't open another record in
   * its place.
   */
  const stay = useCallback(() => setChosen(now => now ?? latestOpen.current?.id ?? null), []);

  /** Called by the open record's form to say whether it contains unsaved text. */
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
