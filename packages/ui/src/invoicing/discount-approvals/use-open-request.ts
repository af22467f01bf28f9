import type { DiscountRequest } from '@orvane/contracts';
import { UNSEEN_MS, useNoOwnRow, useOwnRow, usePressSeen, useSeen } from '@orvane/ui-kit';
import { type KeyboardEvent, useState } from 'react';

type Open = {
  id: string;
  /** Below 0 nothing is open. */
  at: number;
  choices: number;
  /** The arrow that would have led to it from the one that it took the place of. */
  arrow: 'ArrowDown' | 'ArrowUp' | null;
};

/**
 * Which request is open: the same one as long as it waits, then the one that took its place. Where one's own of the last time was
 * decided meanwhile, none opens by itself as long as others wait. `read` is null until they are read.
 */
export function useOpenRequest(read: readonly DiscountRequest[] | null) {
  const requests = read ?? [];
  const isDone = read?.length === 0;
  useNoOwnRow(isDone);
  const own = useOwnRow();
  const [last, setLast] = useState<Open>({ id: own ?? '', at: own === null ? 0 : -1, choices: 0, arrow: null });
  if (isDone && last.at < 0) setLast({ ...last, id: '', at: 0 });
  const found = requests.findIndex(({ patientInvoiceId }) => patientInvoiceId === last.id);
  const at = found < 0 ? Math.min(last.at, requests.length - 1) : found;
  const request = requests[at];
  const id = request?.patientInvoiceId;
  if (id !== undefined && (at !== last.at || id !== last.id)) {
    const isNext = found < 0 && last.id !== '';
    setLast({ ...last, id, at, arrow: isNext ? (at < last.at ? 'ArrowUp' : 'ArrowDown') : last.arrow });
  }
  const choose = (id: string) => setLast({ ...last, id, at, choices: last.choices + 1 });
  const seenFor = useSeen(id, last.choices);
  return {
    request,
    choose,
    isSeen: usePressSeen(id, last.choices),
    /** Must hear the arrows before the list: one made before the next request could be seen means that one, and must not pass it. */
    hearArrow(event: KeyboardEvent) {
      if (id === undefined || event.key !== last.arrow || seenFor(event) >= UNSEEN_MS) return;
      event.preventDefault();
      event.stopPropagation();
      choose(id);
    },
  };
}
