import { useRef } from 'react';
import type { MailboxItem } from './arrange.ts';
import { drawsSame } from './draws-same.ts';

/** A row as the screen gave it last, and as it was first drawn with the same look. */
type Kept = { given: MailboxItem; drawn: MailboxItem };

/** The rows of a list that is read again and again: one that looks as before stays the same record, and is not drawn anew. */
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
