import type { WorkInvoiceLine } from '@orvane/application';
import { isFocusLost, type MailboxHandle, noteInVain, useNoOwnRow, useOwnRow } from '@orvane/ui-kit';
import { useLayoutEffect, useRef, useState } from 'react';
import type { DecidedBy } from './approval-panel.tsx';

const isWaiting = ({ tests }: WorkInvoiceLine) => tests.some(({ stage }) => stage === 'submitted');

type Open = {
  id: string | null;
  /** Raised when the keyboard goes on in it: the one before was decided, or the person went in. 0 while it is in the list. */
  focusAsk: number;
  /** By the person, rather than that it came by itself. */
  isChosen: boolean;
};

/** The invoices with tests that wait for an approver, one of them open; a decided one makes way for the next. */
export function useApprovals(lines: readonly WorkInvoiceLine[], isOfDay: boolean) {
  const waiting = lines.filter(isWaiting);
  const [{ id, focusAsk, isChosen }, open] = useState<Open>({ id: useOwnRow(), focusAsk: 0, isChosen: false });
  const list = useRef<MailboxHandle>(null);

  const isDone = isOfDay && waiting.length === 0;
  useNoOwnRow(isDone);
  const firstId = isOfDay ? waiting[0]?.patientInvoiceId : undefined;
  // Before the list is drawn, so that its tests are asked for at once.
  useLayoutEffect(() => {
    if (id === null && firstId !== undefined) open(({ focusAsk }) => ({ id: firstId, focusAsk, isChosen: false }));
  }, [id, firstId]);

  // A decided invoice has left the list by the time that its neighbours are looked for.
  const order = useRef<string[]>([]);
  const ids = waiting.map(({ patientInvoiceId }) => patientInvoiceId);
  if (id !== null && ids.includes(id)) order.current = ids;
  const isGone = id !== null && !order.current.includes(id);
  if (isGone && isDone) open({ id: null, focusAsk: 0, isChosen: false });

  /** Raised when the keyboard goes back to the list. */
  const [listAsk, askForList] = useState<{ by: DecidedBy } | null>(null);
  useLayoutEffect(() => {
    // Unless the person works elsewhere by now.
    if (!listAsk || !isFocusLost()) return;
    list.current?.focusList();
    // There a space leads into the next one's tests, where the letters decide.
    if (listAsk.by === 'others') noteInVain();
  }, [listAsk]);

  /** After a colleague's decision the keyboard stays out of the tests: a key meant for the last ones would decide these unread. */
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
    /** The open invoice while a test of it waits. */
    line: waiting.find(({ patientInvoiceId }) => patientInvoiceId === id),
    /** Null too where one's own of the last time was decided meanwhile: no other opens in its place. */
    id: isGone ? null : id,
    focusAsk,
    isChosen,
    choose(chosen: string | null) {
      // Rows of the day before stand until the new day is read.
      if (chosen === null || isOfDay) open({ id: chosen, focusAsk: 0, isChosen: true });
    },
    /** From the list to the tests of the open invoice. */
    goIn: () => open({ id, focusAsk: focusAsk + 1, isChosen: true }),
    openNext,
    list,
  };
}
