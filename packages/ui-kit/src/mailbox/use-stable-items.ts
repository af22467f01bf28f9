import { useRef } from 'react';
import type { MailboxItem } from './arrange.ts';
import { drawsSame } from './draws-same.ts';

/**
 * `given` is the row's latest data. `drawn` is the object that was rendered, which is reused as long as the row looks the same.
 */
type Kept = { given: MailboxItem; drawn: MailboxItem };

/** Returns the same object for each row that still looks the same after a reload, so that React doesn't render the row again. */
export function useStableItems(items: readonly MailboxItem[]): MailboxItem[] {
  const before = useRef<ReadonlyMap<string, Kept>>(new Map());
  const kept = new Map<string, Kept>();
  const drawn = items.map(given => {
    const last = before.current.get(given.id);
    const row = last?.given === given ? last : { given, drawn: last && drawsSame(last.drawn, given) ? last.drawn : given };
    kept.set(given.id, row);
    return row.drawn;
  });
  before.current = kept;
  return drawn;
}
