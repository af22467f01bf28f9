import type { WorkInvoiceLine } from '@orvane/application';
import {
  ignoreTypingAfterNothingOpened,
  isFocusLost,
  LOOKS_UP_MS,
  type MailboxHandle,
  useForgetOpenRowWhenDone,
  useLastOpenRowId,
} from '@orvane/ui-kit';
import { useLayoutEffect, useRef, useState } from 'react';
import type { DecidedBy } from './approval-panel.tsx';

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
  const waiting = lines.filter(isWaiting);
  const [{ id, focusAsk, isChosen }, open] = useState<Open>({ id: useLastOpenRowId(), focusAsk: 0, isChosen: false });
  const list = useRef<MailboxHandle>(null);

  const isDone = isOfDay && waiting.length === 0;
  useForgetOpenRowWhenDone(isDone);
  const firstId = isOfDay ? waiting[0]?.patientInvoiceId : undefined;
  // A layout effect opens the first invoice before the list is painted, so that its tests are requested at once.
  useLayoutEffect(() => {
    if (id === null && firstId !== undefined) open(({ focusAsk }) => ({ id: firstId, focusAsk, isChosen: false }));
  }, [id, firstId]);

  // An invoice leaves the list once all its tests are approved or sent back. The order of the list before that is kept here, to
  // find the next invoice.
  const order = useRef<string[]>([]);
  const ids = waiting.map(({ patientInvoiceId }) => patientInvoiceId);
  if (id !== null && ids.includes(id)) order.current = ids;
  const isGone = id !== null && !order.current.includes(id);
  if (isGone && isDone) open({ id: null, focusAsk: 0, isChosen: false });

  /**
   * Set when the focus should return to the list, because the open invoice's tests were approved or sent back. `by` is "others" if
   * a colleague decided any of them.
   */
  const [listAsk, askForList] = useState<{ by: DecidedBy } | null>(null);
  /**
   * If a colleague has just approved or sent back the tests, the user's next keys are probably still meant for those tests. Typed
   * text and Enter are ignored until this time, in ms since the page was loaded.
   */
  const ignoredUntil = useRef(0);
  function focusList() {
    const ms = ignoredUntil.current - performance.now();
    // Esc ends this protection, so it begins again here. Esc also moves the focus to the invoice that has opened by itself. So ↓
    // leads one row further than the user expects.
    if (ms > 0) ignoreTypingAfterNothingOpened(ms);
    list.current?.focusList();
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: `focusList` only uses refs.
  useLayoutEffect(() => {
    if (listAsk?.by === 'others') ignoredUntil.current = performance.now() + LOOKS_UP_MS;
    // The focus stays where it is if the user is working elsewhere.
    if (listAsk && isFocusLost()) focusList();
  }, [listAsk]);

  /**
   * Opens the next invoice. If a colleague approved or sent back one of the current tests, the focus moves to the list of
   * invoices. There, the user's next key can't approve tests that they haven't read.
   */
  function openNext(by: DecidedBy) {
    const at = order.current.indexOf(id ?? '');
    const below = order.current.slice(at + 1);
    const above = order.current.slice(0, Math.max(0, at)).reverse();
    const next = [...below, ...above].find(one => ids.includes(one));
    const goesOn = next !== undefined && by === 'me';
    if (!goesOn) askForList({ by });
    open({ id: next ?? null, focusAsk: goesOn ? focusAsk + 1 : 0, isChosen: false });
  }

  return {
    waiting,
    /** The open invoice, or undefined once none of its tests is waiting. */
    line: waiting.find(({ patientInvoiceId }) => patientInvoiceId === id),
    /**
     * The id of the open invoice. Null if its last test was approved or sent back while the user was on another screen. In that
     * case, no other waiting invoice opens by itself.
     */
    id: isGone ? null : id,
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
      focusList();
    },
    openNext,
    list,
  };
}
