import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

/** The boxes that were pressed, and how they stand since. */
type Pressed = ReadonlyMap<string, boolean>;

/**
 * What is ticked in a saved list. Only the pressed boxes are kept, never the list that they were pressed in: what others tick and
 * take away meanwhile stays so whenever the list is read again. As in `useRecordForm`, one form serves one record.
 */
export function useTicks(saved: readonly string[]) {
  const [pressed, setPressed] = useState<Pressed>(new Map());
  const latest = useLatest(pressed);

  /** What was ticked last stands last. */
  const onto = (list: readonly string[]): string[] => [
    ...list.filter(one => !pressed.has(one)),
    ...[...pressed].filter(([, isOn]) => isOn).map(([one]) => one),
  ];
  const ticked = onto(saved);
  return {
    ticked,
    changed: [...pressed].some(([one, isOn]) => isOn !== saved.includes(one)),
    /** The same ticks in the list as the server has it by now. */
    onto,
    set(next: readonly string[]) {
      const off = ticked.filter(one => !next.includes(one));
      const on = next.filter(one => !ticked.includes(one));
      setPressed(before => {
        const now = new Map(before);
        for (const one of off) now.set(one, false);
        for (const one of on) {
          now.delete(one); // or it would keep its old place
          now.set(one, true);
        }
        return now;
      });
    },
    discard: () => setPressed(new Map()),
    /** After a save: only what was pressed since `sent` stays typed. */
    settle: (sent: readonly string[]) => setPressed(now => new Map(since(now, sent))),
    isTypedSince: (sent: readonly string[]) => since(latest.current, sent).length > 0,
  };
}

const since = (pressed: Pressed, sent: readonly string[]) => [...pressed].filter(([one, isOn]) => isOn !== sent.includes(one));
