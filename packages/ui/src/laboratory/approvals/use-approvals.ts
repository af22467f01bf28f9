import type { WorkInvoiceLine } from '@orvane/application';
import type { MailboxHandle } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';

const isWaiting = ({ tests }: WorkInvoiceLine) => tests.some(({ stage }) => stage === 'submitted');

type Open = {
  id: string | null;
  /** Opened by the screen once the one before was decided: the keyboard goes on in it. */
  handedOn: boolean;
};

/** The invoices with tests that wait for an approver, one of them open; a decided one makes way for the next. */
export function useApprovals(lines: readonly WorkInvoiceLine[], isOfDay: boolean) {
  const waiting = lines.filter(isWaiting);
  const [{ id, handedOn }, open] = useState<Open>({ id: null, handedOn: false });
  const list = useRef<MailboxHandle>(null);

  const firstId = isOfDay ? waiting[0]?.patientInvoiceId : undefined;
  useEffect(() => {
    if (id === null && firstId !== undefined) open(({ handedOn }) => ({ id: firstId, handedOn }));
  }, [id, firstId]);

  // A decided invoice has left the list by the time that its neighbours are looked for.
  const order = useRef<string[]>([]);
  const ids = waiting.map(({ patientInvoiceId }) => patientInvoiceId);
  if (id !== null && ids.includes(id)) order.current = ids;

  function openNext() {
    const at = order.current.indexOf(id ?? '');
    const below = order.current.slice(at + 1);
    const above = order.current.slice(0, Math.max(0, at)).reverse();
    const next = [...below, ...above].find(one => ids.includes(one));
    open({ id: next ?? null, handedOn: next !== undefined });
    if (next === undefined) list.current?.focusList();
  }

  return {
    waiting,
    /** The open invoice while a test of it waits. */
    line: waiting.find(({ patientInvoiceId }) => patientInvoiceId === id),
    id,
    handedOn,
    choose(id: string | null) {
      // Rows of the day before stand until the new day is read.
      if (id === null || isOfDay) open({ id, handedOn: false });
    },
    openNext,
    list,
  };
}
