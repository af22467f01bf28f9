import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

/** The items that the user has ticked (true) or unticked (false) since the last save. */
type Pressed = ReadonlyMap<string, boolean>;

/**
 * Manages the ticked items of a saved list. Only the user's unsaved changes are kept here, so that a reload also shows changes
 * made on other computers. Use the record's id as the React key of the form. Otherwise, the unsaved changes would also appear in
 * the next record.
 */
export function useTickedItems(saved: readonly string[]) {
  const [pressed, setPressed] = useState<Pressed>(new Map());
  const latest = useLatest(pressed);

  /** Applies the user's changes to `list`. Newly ticked items come last. */
  const onto = (list: readonly string[]): string[] => [
    ...list.filter(one => !pressed.has(one)),
    ...[...pressed].filter(([, isOn]) => isOn).map(([one]) => one),
  ];
  const ticked = onto(saved);
  return {
    ticked,
    changed: [...pressed].some(([one, isOn]) => isOn !== saved.includes(one)),
    /** Applies the user's unsaved changes to a list of ids, such as the newest list from the server. */
    onto,
    set(next: readonly string[]) {
      const off = ticked.filter(one => !next.includes(one));
      const on = next.filter(one => !ticked.includes(one));
      setPressed(before => {
        const now = new Map(before);
        for (const one of off) now.set(one, false);
        for (const one of on) {
          now.delete(one); // Deleted first, so that the item moves to the end.
          now.set(one, true);
        }
        return now;
      });
    },
    discard: () => setPressed(new Map()),
    /**
     * Call this after a save, with the items that were sent. Items that the user has ticked or unticked since sending them remain
     * unsaved.
     */
    settle: (sent: readonly string[]) => setPressed(now => new Map(since(now, sent))),
    isTypedSince: (sent: readonly string[]) => since(latest.current, sent).length > 0,
  };
}

const since = (pressed: Pressed, sent: readonly string[]) => [...pressed].filter(([one, isOn]) => isOn !== sent.includes(one));
