import type { DiscountRequest } from '@orvane/contracts';
import {
  UNSEEN_MS,
  useForgetOpenRowWhenDone,
  useIsPressSeen,
  useLastOpenRowId,
  useMsSinceUnexpectedChange,
} from '@orvane/ui-kit';
import { type KeyboardEvent, useState } from 'react';

type Open = {
  id: string;
  /** The position of the open discount request in the list. A negative number means that none is open. */
  at: number;
  choices: number;
  /**
   * After a decision, the next request opens by itself. If the user also presses this arrow key to reach it, the key is ignored,
   * because it would skip a request. Null before the first decision.
   */
  arrow: 'ArrowDown' | 'ArrowUp' | null;
};

/**
 * Returns the discount request that the screen shows. When the user has decided this request, the next one in the list opens. But
 * if someone else has decided it, or it was decided while this screen was closed, none opens by itself. The user could otherwise
 * allow a discount that they haven't read. `read` is null until the list is loaded.
 */
export function useOpenOrNextRequest(read: readonly DiscountRequest[] | null) {
  const requests = read ?? [];
  const isDone = read?.length === 0;
  useForgetOpenRowWhenDone(isDone);
  const own = useLastOpenRowId();
  const [last, setLast] = useState<Open>({ id: own ?? '', at: own === null ? 0 : -1, choices: 0, arrow: null });
  /** The id of the last discount request that the user has allowed or refused on this screen. */
  const [decidedId, noteDecided] = useState<string | null>(null);
  if (isDone && last.id !== '') setLast({ ...last, id: '', at: 0 });
  const found = requests.findIndex(({ patientInvoiceId }) => patientInvoiceId === last.id);
  const opensNext = last.id === '' || last.id === decidedId;
  const at = found < 0 ? (opensNext ? Math.min(last.at, requests.length - 1) : -1) : found;
  const request = requests[at];
  const id = request?.patientInvoiceId;
  if (id !== undefined && (at !== last.at || id !== last.id)) {
    const isNext = found < 0 && last.id !== '';
    setLast({ ...last, id, at, arrow: isNext ? (at < last.at ? 'ArrowUp' : 'ArrowDown') : last.arrow });
  }
  const choose = (id: string) => setLast({ ...last, id, at, choices: last.choices + 1 });
  const seenFor = useMsSinceUnexpectedChange(id, last.choices);
  return {
    request,
    choose,
    noteDecided,
    isSeen: useIsPressSeen(id, last.choices),
    /**
     * After a decision, the next request opens by itself. If the user presses an arrow key at the same moment, they mean this
     * request, not the one after it. So it stays open and counts as chosen by the user.
     */
    hearArrow(event: KeyboardEvent) {
      if (id === undefined || event.key !== last.arrow || seenFor(event) >= UNSEEN_MS) return;
      event.preventDefault();
      event.stopPropagation();
      choose(id);
    },
  };
}
