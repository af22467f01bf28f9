import type { WorkInvoiceLine } from '@orvane/application';
import { type MailboxHandle, useForgetOpenRowWhenDone, useLastOpenRowId } from '@orvane/ui-kit';
import { useLayoutEffect, useRef, useState } from 'react';

const isWaiting = ({ tests }: WorkInvoiceLine) => tests.some(({ stage }) => stage === 'submitted');

type Open = {
  id: string | null;
  /** Each increase of this number moves the focus into the tests of the open invoice. 0 leaves the focus in the list. */
  focusAsk: number;
  /** True if the user opened the invoice, false if it opened by itself. */
  isChosen: boolean;
};

/** Keeps track of the open invoice. While `isOfDay` is false, `lines` may still belong to another day, so none of them opens. */
export function useApprovalQueue(lines: readonly WorkInvoiceLine[], isOfDay: boolean) {
  const [{ id, focusAsk, isChosen }, open] = useState<Open>({ id: useLastOpenRowId(), focusAsk: 0, isChosen: false });
  const list = useRef<MailboxHandle>(null);
  const listed = lines.find(({ patientInvoiceId }) => patientInvoiceId === id);
  // An invoice of an earlier day leaves `lines` when it is cancelled or handed over. While it is open, it stays open without its
  // tests.
  const last = useRef(listed);
  if (listed) last.current = listed;
  const line = listed ?? (last.current?.patientInvoiceId === id ? { ...last.current, tests: [] } : undefined);
  const firstId = isOfDay ? lines.find(isWaiting)?.patientInvoiceId : undefined;

  const isDone = isOfDay && firstId === undefined;
  useForgetOpenRowWhenDone(isDone);
  // The remembered invoice has left the list. The next one that arrives opens by itself, since no other is waiting.
  if (isDone && id !== null && !line) open({ id: null, focusAsk: 0, isChosen: false });
  // A layout effect opens the first invoice before the list is painted, so that its tests are requested at once.
  useLayoutEffect(() => {
    if (id === null && firstId !== undefined) open(({ focusAsk }) => ({ id: firstId, focusAsk, isChosen: false }));
  }, [id, firstId]);

  return {
    /** The waiting invoices and the open one. It keeps its row even if it is decided, so that ↑ and ↓ start from there. */
    rows: lines.filter(one => one === line || isWaiting(one)),
    /**
     * The open invoice. Undefined if it had already left `lines` when the user returned to this screen. No other invoice then
     * opens by itself.
     */
    line,
    /**
     * True if the open invoice has no waiting test, for example because a colleague has decided it. If the user decides all
     * tests, the next invoice opens instead.
     */
    isDecided: line !== undefined && !isWaiting(line),
    focusAsk,
    isChosen,
    choose(chosen: string | null) {
      // When the user chooses another day, the list shows the old rows until that day's invoices are loaded. These old rows can't
      // be opened.
      if (chosen === null || isOfDay) open({ id: chosen, focusAsk: 0, isChosen: true });
    },
    /** Moves the focus from the list to the tests of the open invoice. */
    goIn: () => open({ id, focusAsk: focusAsk + 1, isChosen: true }),
    /** Moves the focus back to the list. Tests that are still loading don't take it afterwards. */
    leaveToList() {
      open({ id, focusAsk: 0, isChosen });
      list.current?.focusList();
    },
    /** Opens the next invoice below, or else the nearest one above, and moves the focus to its first test. */
    openNext() {
      const at = lines.findIndex(({ patientInvoiceId }) => patientInvoiceId === id);
      const next = lines.slice(at + 1).find(isWaiting) ?? lines.slice(0, at).findLast(isWaiting);
      open({ id: next?.patientInvoiceId ?? null, focusAsk: next ? focusAsk + 1 : 0, isChosen: false });
    },
    list,
  };
}
